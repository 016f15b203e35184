/**
 * The sign-in provider's records, as far as they are read. A field that is missing or of another type counts
 * as absent: the provider adds and drops fields, and only the ones without which nothing works are required.
 */
import { z } from 'zod';

const text = z.string().optional().catch(undefined);
const record = <Shape extends z.ZodRawShape>(shape: Shape) => z.object(shape).optional().catch(undefined);
const list = <Shape extends z.ZodRawShape>(shape: Shape) => z.array(z.object(shape)).catch([]);

export const signInResource = z.object({
  id: z.string(),
  status: text,
  created_session_id: text,
  identifier: text,
  user_data: record({ first_name: text, last_name: text }),
  supported_first_factors: list({ strategy: text, email_address_id: text, safe_identifier: text }),
  first_factor_verification: record({
    status: text,
    external_verification_redirect_url: text,
    error: record({ code: text }),
  }),
});
export type SignInResource = z.infer<typeof signInResource>;

export const signUpResource = z.object({
  id: z.string(),
  status: text,
  created_session_id: text,
  email_address: text,
  first_name: text,
  last_name: text,
  missing_fields: z.array(z.string()),
  unverified_fields: z.array(z.string()),
});
export type SignUpResource = z.infer<typeof signUpResource>;

export const userResource = z.object({
  id: z.string(),
  first_name: text,
  last_name: text,
  email_addresses: list({ id: text, email_address: text }),
  primary_email_address_id: text,
  image_url: text,
  has_image: z.boolean().optional().catch(undefined),
});
export type UserResource = z.infer<typeof userResource>;

/** The provider's public settings: what it offers to sign in with, and the terms that a sign-up accepts. */
export const environmentResource = z.object({
  user_settings: record({ social: z.record(z.string(), z.unknown()).optional().catch(undefined) }),
  display_config: record({ terms_url: text, privacy_policy_url: text }),
});

/**
 * The sign-in provider's public interface for applications, called as a native client: no cookies, but a client
 * token that each answer may replace. This client holds nothing; whoever asks keeps the token that came back.
 */
import { z } from 'zod';
import { environmentResource, signInResource, signUpResource, userResource } from './clerk-resources.ts';

const CLERK_API_VERSION = '2026-08-20';
const REQUEST_TIMEOUT_MS = 20_000;

export class FrontendApiError extends Error {
  override name = 'FrontendApiError';
  readonly status: number;
  readonly code: string | undefined;
  /** A proxy or a gateway answered in the provider's place, and knows nothing of the sign-in. */
  readonly isForeign: boolean;

  constructor(status: number, code?: string, isForeign = false) {
    super(`Clerk Frontend API ${status}${code ? ` ${code}` : ''}`);
    this.status = status;
    this.code = code;
    this.isForeign = isForeign;
  }
}

/** Whether a failure says that the sign-in is over, rather than that the provider could not be asked. */
export function isSessionEnded(failure: unknown): boolean {
  if (!(failure instanceof FrontendApiError) || failure.isForeign) return false;
  return (
    failure.status === 401 ||
    ['authentication_invalid', 'signed_out', 'resource_not_found'].includes(failure.code ?? '')
  );
}

export interface Reply<Response> {
  response: Response;
  /** The client token to use from now on, when the answer brought a new one. */
  clientToken?: string;
}

export interface FrontendApiDeps {
  /** The origin of the provider's instance. */
  baseUrl: string;
  fetch: typeof fetch;
}

type Form = Record<string, string>;

interface FrontendRequest {
  /** What the log calls it. */
  step: string;
  clientToken?: string;
  query?: Form;
  body?: Form | FormData;
}

export type FrontendApi = ReturnType<typeof createFrontendApi>;

export function createFrontendApi({ baseUrl, fetch }: FrontendApiDeps) {
  async function request<Response>(
    answerAs: z.ZodType<Response>,
    method: 'GET' | 'POST' | 'PATCH',
    path: string,
    { step, clientToken, query, body = {} }: FrontendRequest,
  ): Promise<Reply<Response>> {
    const url = new URL(path, baseUrl);
    for (const [name, value] of Object.entries({ ...query, _is_native: 'true' })) {
      url.searchParams.set(name, value);
    }
    const headers = new Headers({ accept: 'application/json', 'clerk-api-version': CLERK_API_VERSION });
    if (clientToken) headers.set('authorization', clientToken);
    const init: RequestInit = { method, headers, signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS) };
    if (body instanceof FormData) {
      init.body = body;
    } else if (method !== 'GET') {
      headers.set('content-type', 'application/x-www-form-urlencoded');
      init.body = new URLSearchParams(body).toString();
    }

    const answer = await fetch(url, init);
    const text = await answer.text();
    const content = recordIn(text);
    const code = errorCode(content);
    if (!answer.ok || step !== 'session.token') {
      console.log(`[clerk] ${step} ${answer.status}${code ? ` ${code}` : ''}`);
    }
    // The provider itself says nothing, or a record.
    if (!answer.ok)
      throw new FrontendApiError(answer.status, code, answer.status < 500 && text !== '' && !content);
    const read = answerAs.safeParse(content);
    if (!read.success) throw new FrontendApiError(200, 'unexpected_response');
    return { response: read.data, clientToken: rotatedToken(answer) };
  }

  const signInPath = (id: string) => `/v1/client/sign_ins/${encodeURIComponent(id)}`;
  const signUpPath = (id: string) => `/v1/client/sign_ups/${encodeURIComponent(id)}`;
  const sessionPath = (id: string) => `/v1/client/sessions/${encodeURIComponent(id)}`;

  return {
    async getEnvironment() {
      const { response } = await request(environmentResource, 'GET', '/v1/environment', {
        step: 'environment',
      });
      const { terms_url, privacy_policy_url } = response.display_config ?? {};
      return {
        termsUrl: secureAddress(terms_url),
        privacyUrl: secureAddress(privacy_policy_url),
        signInProviders: Object.entries(response.user_settings?.social ?? {})
          .filter(([, settings]) => offeredProvider.safeParse(settings).success)
          .map(([strategy]) => strategy),
      };
    },

    createSignIn: (body: Form) =>
      request(signInAnswer, 'POST', '/v1/client/sign_ins', { step: 'sign_in.create', body }),

    prepareFirstFactor: (clientToken: string, signInId: string, body: Form) =>
      request(signInAnswer, 'POST', `${signInPath(signInId)}/prepare_first_factor`, {
        step: `sign_in.prepare_first_factor(${body.strategy})`,
        clientToken,
        body,
      }),

    attemptFirstFactor: (clientToken: string, signInId: string, body: Form) =>
      request(signInAnswer, 'POST', `${signInPath(signInId)}/attempt_first_factor`, {
        step: `sign_in.attempt_first_factor(${body.strategy})`,
        clientToken,
        body,
      }),

    getSignIn: (clientToken: string, signInId: string, nonce?: string) =>
      request(signInAnswer, 'GET', signInPath(signInId), {
        step: 'sign_in.get',
        clientToken,
        query: nonce ? { rotating_token_nonce: nonce } : {},
      }),

    createSignUp: (body: Form, clientToken?: string) =>
      request(signUpAnswer, 'POST', '/v1/client/sign_ups', { step: 'sign_up.create', clientToken, body }),

    updateSignUp: (clientToken: string, signUpId: string, body: Form) =>
      request(signUpAnswer, 'PATCH', signUpPath(signUpId), { step: 'sign_up.update', clientToken, body }),

    prepareSignUpVerification: (clientToken: string, signUpId: string) =>
      request(signUpAnswer, 'POST', `${signUpPath(signUpId)}/prepare_verification`, {
        step: 'sign_up.prepare_verification',
        clientToken,
        body: { strategy: 'email_code' },
      }),

    attemptSignUpVerification: (clientToken: string, signUpId: string, code: string) =>
      request(signUpAnswer, 'POST', `${signUpPath(signUpId)}/attempt_verification`, {
        step: 'sign_up.attempt_verification',
        clientToken,
        body: { strategy: 'email_code', code },
      }),

    getUser: (clientToken: string, sessionId: string) =>
      request(userAnswer, 'GET', '/v1/me', {
        step: 'user.get',
        clientToken,
        query: { _clerk_session_id: sessionId },
      }),

    updateUser: (clientToken: string, sessionId: string, body: Form) =>
      request(userAnswer, 'PATCH', '/v1/me', {
        step: 'user.update',
        clientToken,
        query: { _clerk_session_id: sessionId },
        body,
      }),

    setProfileImage: (clientToken: string, sessionId: string, image: ProfileImage) =>
      request(anyAnswer, 'POST', '/v1/me/profile_image', {
        step: 'user.profile_image',
        clientToken,
        query: { _clerk_session_id: sessionId },
        body: pictureForm(image),
      }),

    createSessionToken: (clientToken: string, sessionId: string) =>
      request(sessionTokenAnswer, 'POST', `${sessionPath(sessionId)}/tokens`, {
        step: 'session.token',
        clientToken,
        body: { organization_id: '' },
      }),

    removeSession: (clientToken: string, sessionId: string) =>
      request(anyAnswer, 'POST', `${sessionPath(sessionId)}/remove`, { step: 'session.remove', clientToken }),
  };
}

export interface ProfileImage {
  bytes: Uint8Array;
  /** Its media type. */
  type: string;
}

function pictureForm({ bytes, type }: ProfileImage): FormData {
  const form = new FormData();
  form.set(
    'file',
    new Blob([new Uint8Array(bytes)], { type }),
    type === 'image/png' ? 'avatar.png' : 'avatar.jpg',
  );
  return form;
}

const signInAnswer = z.object({ response: signInResource }).transform(({ response }) => response);
const signUpAnswer = z.object({ response: signUpResource }).transform(({ response }) => response);
const userAnswer = z.union([
  z.object({ response: userResource }).transform(({ response }) => response),
  userResource,
]);
const sessionTokenAnswer = z.object({ jwt: z.string().min(1) }).transform(({ jwt }) => jwt);
const anyAnswer = z.unknown().transform(() => undefined);
const errorAnswer = z.object({ errors: z.array(z.unknown()) });
const codedError = z.object({ code: z.string() });
const offeredProvider = z.object({ enabled: z.literal(true), authenticatable: z.literal(true) });

function recordIn(body: string): Record<string, unknown> | undefined {
  try {
    return z.record(z.string(), z.unknown()).parse(JSON.parse(body));
  } catch {
    return undefined;
  }
}

function errorCode(answer: Record<string, unknown> | undefined): string | undefined {
  return codedError.safeParse(errorAnswer.safeParse(answer).data?.errors[0]).data?.code;
}

function secureAddress(address: string | undefined): string | undefined {
  return address?.startsWith('https://') ? address : undefined;
}

function rotatedToken(answer: Response): string | undefined {
  const token = answer.headers.get('authorization')?.trim();
  return token && token.toLowerCase() !== 'bearer' ? token : undefined;
}

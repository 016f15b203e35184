/**
 * The values that the records shared with the back end are made of. Only their shape is checked: whether an
 * id names something, and whether a date exists, is for those who look it up.
 */
import { z } from 'zod';
import { UUID, UUID_V7 } from '../../base/values/ids.ts';
import { ATTACHMENT_ID } from '../files/agent-output.ts';
import { MESSAGE_LIMITS } from './limits.ts';

/** From 1 code point up to the given number, which is how the schemas count the length of a text. */
export function boundedText(most: number) {
  return z.string().min(1).max(most);
}

/** Up to the given number of UTF-16 units: what nobody meant to be read as characters. */
export function rawText(most: number) {
  return z.string().refine(({ length }) => length <= most, `at most ${most} units`);
}

/** A name or an identifier, from 1 UTF-16 unit. */
export function identifier(most: number) {
  return rawText(most).min(1);
}

export const uuid = z.string().regex(UUID);
export const uuidV7 = z.string().regex(UUID_V7);
export const eventId = z.string().regex(/^[A-Za-z0-9._:-]{1,100}$/);
export const attachmentId = z.string().regex(ATTACHMENT_ID);
export const isoTime = z.string().regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{1,9})?(?:Z|[+-]\d\d:\d\d)$/);
/** Milliseconds into a meeting. */
export const moment = z.number().int().min(0);
export const count = z.number().int().min(0);

/** The message that another one answers. */
export const MessageReplyToSchema = z.strictObject({
  messageId: uuidV7,
  author: identifier(100),
  excerpt: boundedText(MESSAGE_LIMITS.excerptChars).optional(),
});

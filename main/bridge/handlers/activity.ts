/*
 * Shares a recap picture for the window that asked, whose id comes from the bridge and not from
 * the arguments. Picture, name and anchor are checked in that order before the activity service is
 * called.
 */
import { fail, matching, normalizeAnchor } from '../checks/values.ts';
import { type Handlers, handleFrom, type WindowServiceOf } from '../handler.ts';
import { MAX_RECAP_BYTES } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Activity = typeof IpcInvoke.activity;

export interface ActivityDeps {
  activity: WindowServiceOf<Activity>;
}

export function activityHandlers({ activity }: ActivityDeps): Handlers<Activity> {
  return {
    shareRecap: handleFrom((windowId, png, name, at) =>
      activity.shareRecap(windowId, recapPng(png), recapName(name), normalizeAnchor(at)),
    ),
  };
}

const PNG_SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];

function recapPng(value: unknown): Uint8Array {
  if (!(value instanceof Uint8Array) || value.byteLength > MAX_RECAP_BYTES) return fail('picture');
  // An array shorter than the signature is refused too: reading past its end gives undefined,
  // which equals none of the eight bytes.
  return PNG_SIGNATURE.every((byte, place) => value[place] === byte) ? value : fail('picture');
}

function recapName(value: unknown): string {
  return matching(value, /^noriva-\d{4}-\d{2}-\d{2}\.png$/, 'file name');
}

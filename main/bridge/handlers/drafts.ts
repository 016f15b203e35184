/*
 * Passes a window's draft requests to the drafts service together with the window's id. Places and
 * drafts are bounded in length first, and their content is not looked into.
 */
import { boundedString, orNull } from '../checks/values.ts';
import { type Handlers, handleFrom, type WindowServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Drafts = typeof IpcInvoke.drafts;

export interface DraftsDeps {
  drafts: WindowServiceOf<Drafts>;
}

const MAX_PLACE = 500;
/** Far more than can be sent. */
const MAX_DRAFT = 4_000_000;
/** A pasted one of 20 MiB, as a text. */
const MAX_PICTURE = 28_000_000;

const aPlace = (value: unknown) => boundedString(value, MAX_PLACE, 'place');
const aDraft = (value: unknown) => boundedString(value, MAX_DRAFT, 'draft');
/**
 * As base64, 20 MiB take 27,962,028 characters, which just fits under the limit.
 */
const aPicture = (value: unknown) => boundedString(value, MAX_PICTURE, 'draft');

export function draftsHandlers({ drafts }: DraftsDeps): Handlers<Drafts> {
  return {
    read: handleFrom((windowId) => drafts.read(windowId)),
    left: handleFrom((windowId) => drafts.left(windowId)),
    takeOver: handleFrom((windowId, place, draft) => drafts.takeOver(windowId, aPlace(place), aDraft(draft))),
    keep: handleFrom((windowId, place, draft) => {
      // The place is checked first because its text picks the limit: "picture:1" allows a
      // picture's length, other places a draft's. The draft may also be null.
      const to = aPlace(place);
      return drafts.keep(windowId, to, orNull(to.startsWith('picture:') ? aPicture : aDraft)(draft));
    }),
    handedOver: handleFrom((windowId) => drafts.handedOver(windowId)),
  };
}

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

export function draftsHandlers({ drafts }: DraftsDeps): Handlers<Drafts> {
  return {
    read: handleFrom((windowId) => drafts.read(windowId)),
    takeLeft: handleFrom((windowId) => drafts.takeLeft(windowId)),
    keep: handleFrom((windowId, place, draft) =>
      drafts.keep(
        windowId,
        boundedString(place, MAX_PLACE, 'place'),
        orNull((text) => boundedString(text, MAX_DRAFT, 'draft'))(draft),
      ),
    ),
    handedOver: handleFrom((windowId) => drafts.handedOver(windowId)),
  };
}

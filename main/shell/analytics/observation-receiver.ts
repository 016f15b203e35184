/**
 * Takes what a page observed and reports it for the account under which it was seen. What arrives after a sign-out
 * is dropped, never counted for the next account. From the visits kept in the account's outbox it also tells when
 * somebody comes back to a recording or to the product AI.
 */
import type { CoreUsageLease } from '../../account/core-usage/page-records.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { recordOf, textsOf, wholeNumber } from '../../base/values/stored-values.ts';
import type { Analytics } from './analytics.ts';
import { type ProductObservation, productObservation } from './page-events.ts';

type VisitStore = Pick<LocalStore, 'record' | 'records' | 'saveRecords'>;

export interface ObservationReceiverDeps {
  /** The lease of the window that asks. */
  context: (pageId: number) => Promise<CoreUsageLease | undefined>;
  /** The number of the sign-in. */
  generation: () => number;
  account: () => Promise<string | undefined>;
  analytics: Pick<Analytics, 'capture'>;
  /** Opens the account's outbox. */
  visits: () => Promise<VisitStore>;
}

export type ReceiveObservation = (pageId: number, lease: unknown, input: unknown) => Promise<void>;

const REPLIES_REMEMBERED = 500;

export function productObservationReceiver(deps: ObservationReceiverDeps): ReceiveObservation {
  const { context, generation, account, analytics, visits } = deps;
  /** The answers that each account has been seen reading in this run. */
  const repliesViewed = new Map<string, Set<string>>();

  function isNewReply(owner: string, taskId: string): boolean {
    const viewed = repliesViewed.get(owner) ?? new Set();
    repliesViewed.set(owner, viewed);
    if (viewed.has(taskId)) return false;
    if (viewed.size >= REPLIES_REMEMBERED) viewed.clear();
    viewed.add(taskId);
    return true;
  }

  async function reportReturn(owner: string, visit: Visit, begun: number): Promise<void> {
    const store = await visits();
    if (generation() !== begun) return;
    const ordinal = countVisit(store, visit);
    if (ordinal && ordinal > 1) {
      analytics.capture(visit.returned, { ...visit.properties, visit_ordinal: ordinal }, owner);
    }
  }

  return async (pageId, lease, input) => {
    const observation = productObservation(input);
    if (!observation || !lease) throw new Error('Invalid product observation.');
    const begun = generation();
    if (!isSameLease(lease, await context(pageId))) return;
    const owner = await account();
    if (!owner || generation() !== begun) return;

    const { event, properties } = observation;
    if (event === 'activation.ai_reply_viewed' && !isNewReply(owner, properties.taskId)) return;
    analytics.capture(event, properties, owner);
    const visit = visitIn(observation);
    // The event itself has been counted: a store that fails is no failure of the page's.
    if (visit) await reportReturn(owner, visit, begun).catch(() => undefined);
  };
}

function isSameLease(shown: unknown, current: CoreUsageLease | undefined): boolean {
  const { generation, owner } = recordOf(shown);
  return current !== undefined && current.generation === generation && current.owner === owner;
}

/** Somebody looks at what they may have looked at before. */
interface Visit {
  kind: string;
  /** What is visited. */
  place: string;
  id: string;
  returned: 'retention.session_revisited' | 'retention.noriva_chat_reopened';
  properties: object;
}

function visitIn({ event, properties }: ProductObservation): Visit | undefined {
  if (event === 'recording.detail_viewed' && properties.detail_visit_id) {
    return {
      kind: 'analytics.recording-visits.v1',
      place: properties.session_id,
      id: properties.detail_visit_id,
      returned: 'retention.session_revisited',
      properties,
    };
  }
  if (event === 'noriva_ai.panel_opened') {
    return {
      kind: 'analytics.chat-visits.v1',
      place: 'surface',
      id: properties.screen_visit_id,
      returned: 'retention.noriva_chat_reopened',
      properties: {},
    };
  }
}

const PLACES_KEPT = 500;
const VISITS_KEPT = 10;

/** How often the place has been visited by now; nothing when this very visit was counted before. */
function countVisit(store: VisitStore, { kind, place, id }: Visit): number | undefined {
  const known = store.record(kind, place);
  const visits = textsOf(recordOf(known).visits);
  if (visits.includes(id)) return undefined;
  const ordinal = (wholeNumber(recordOf(known).ordinal, 1) ?? 0) + 1;
  const value = { ordinal, visits: [...visits, id].slice(-VISITS_KEPT) };
  store.saveRecords(kind, [{ id: place, value }], known ? [] : placesToForget(store, kind));
  return ordinal;
}

/** Makes room for one more. */
function placesToForget(store: VisitStore, kind: string): string[] {
  const places = [...store.records(kind).keys()];
  return places.slice(0, Math.max(0, places.length - PLACES_KEPT + 1));
}

/**
 * Where a window's tabs point, as pages send it and the layout file keeps it. What reads wrong is dropped as small
 * as it can be: a wrong companion leaves its page, a wrong tab leaves its window.
 */
import { filledText, isRecord, present, recordOf } from '../../base/values/stored-values.ts';

export const ROUTE_SECTIONS = [
  'noriva',
  'sessions',
  'todos',
  'automations',
  'files',
  'dictation',
  'ring',
] as const;
export type RouteSection = (typeof ROUTE_SECTIONS)[number];

export interface Route {
  section: RouteSection;
  selectedId?: string;
  /** A chat with the product AI, or an agent's conversation: only in the section "noriva". */
  topic?: string;
  conversationId?: string;
  companion?: Companion;
}

/** What is open beside the page. */
export type Companion = TopicCompanion | ConversationCompanion;

export interface TopicCompanion {
  topic: string;
  about?: CompanionTarget;
}

export interface ConversationCompanion {
  topic?: undefined;
  id: string;
  /** The card of the page that it belongs to. */
  anchor: string;
  about?: CompanionTarget;
}

export const ASK_KINDS = ['session', 'file', 'todo', 'automation'] as const;
export type AskKind = (typeof ASK_KINDS)[number];

/** The item that a companion is about. */
export interface CompanionTarget {
  kind: AskKind;
  id: string;
  title: string;
  file?: { storedName?: string; mimeType?: string; size?: number };
}

export interface SavedTab {
  route: Route;
  title?: string;
}

export interface SavedTabs {
  tabs: SavedTab[];
  /** The place of the tab shown. */
  active: number;
}

/** The live meeting that a window was opened to show. */
export interface LiveTab {
  meetingId: string;
  tab: 'notes' | 'transcript';
}

/** What a page learns of its window when it loads; the last two only once. */
export interface WindowState extends SavedTabs {
  /** The window was opened for its route. */
  opened?: boolean;
  liveTab?: LiveTab;
}

export type TabCommand =
  { kind: 'new' | 'close' } | { kind: 'select'; position: number | 'last' } | { kind: 'step'; by: 1 | -1 };

export const MAIN_CHAT_ROUTE: Route = { section: 'noriva' };

export function singleTab(route: Route = MAIN_CHAT_ROUTE): SavedTabs {
  return { tabs: [{ route }], active: 0 };
}

const MAX_ID = 128;
const MAX_TITLE = 200;
const MAX_TABS = 50;

function idOf(value: unknown): string | undefined {
  const id = filledText(value);
  return id && id.length <= MAX_ID ? id : undefined;
}

function titleOf(value: unknown): string | undefined {
  return filledText(value)?.slice(0, MAX_TITLE);
}

export function normalizeRoute(value: unknown): Route | undefined {
  const route = recordOf(value);
  const section = ROUTE_SECTIONS.find((each) => each === route.section);
  if (!section) return undefined;
  const inNoriva = section === 'noriva';
  return present<Route>({
    section,
    selectedId: idOf(route.selectedId),
    topic: inNoriva ? idOf(route.topic) : undefined,
    conversationId: inNoriva ? idOf(route.conversationId) : undefined,
    companion: normalizeCompanion(route.companion),
  });
}

export function normalizeCompanion(value: unknown): Companion | undefined {
  const companion = recordOf(value);
  const about = normalizeTarget(companion.about);
  if ('topic' in companion) {
    const topic = idOf(companion.topic);
    return topic && topic !== 'new' ? present<Companion>({ topic, about }) : undefined;
  }
  const id = idOf(companion.id);
  const anchor = idOf(companion.anchor);
  return id && anchor ? present<Companion>({ id, anchor: replyAnchor(anchor, id), about }) : undefined;
}

/** A reply may hand over to several conversations, so its anchors name the conversation too; old ones don't. */
function replyAnchor(anchor: string, conversationId: string): string {
  const isReply = anchor.startsWith('handoff-') && !anchor.startsWith('handoff-card-');
  const ending = `-${conversationId}`;
  return isReply && !anchor.endsWith(ending) ? anchor + ending : anchor;
}

export function normalizeTarget(value: unknown): CompanionTarget | undefined {
  const target = recordOf(value);
  const kind = ASK_KINDS.find((each) => each === target.kind);
  const id = idOf(target.id);
  if (!kind || !id || typeof target.title !== 'string') return undefined;
  const title = target.title.slice(0, MAX_TITLE);
  return present<CompanionTarget>({ kind, id, title, file: fileFactsOf(target.file) });
}

function fileFactsOf(value: unknown): CompanionTarget['file'] {
  const { storedName, mimeType, size } = recordOf(value);
  const facts = present({
    storedName: titleOf(storedName),
    mimeType: titleOf(mimeType),
    size: typeof size === 'number' && Number.isSafeInteger(size) && size >= 0 ? size : undefined,
  });
  return Object.keys(facts).length > 0 ? facts : undefined;
}

export function normalizeTabs(value: unknown): SavedTabs | undefined {
  const { tabs: given, active } = recordOf(value);
  if (!Array.isArray(given)) return undefined;
  const tabs = given.slice(0, MAX_TABS).flatMap((tab) => savedTab(tab) ?? []);
  if (tabs.length === 0) return undefined;
  const isShown =
    typeof active === 'number' && Number.isInteger(active) && active >= 0 && active < tabs.length;
  return { tabs, active: isShown ? active : 0 };
}

function savedTab(value: unknown): SavedTab | undefined {
  const route = isRecord(value) ? normalizeRoute(value.route) : undefined;
  return route && present<SavedTab>({ route, title: titleOf(recordOf(value).title) });
}

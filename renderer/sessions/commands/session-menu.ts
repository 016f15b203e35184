/** The menu of one session, or of those that are selected together. */
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';
import type { MenuEntry, MenuItem } from '../../../main/shell/windows/window-records.ts';
import { greyedUnless, joinGroups, OPEN_ELSEWHERE, openChoice, pinItem } from '../../kit/menus/menu-items.ts';
import { sendToChoice, sendToMenuItems } from '../../kit/menus/send-to-items.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import { tagChoice, tagsItem } from '../../kit/tags/tags.ts';
import type { RecentThread } from '../../kit/threads/recent-threads.ts';
import type { AgentChoice, RecipientPick } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';
import type { SessionFacts } from './session-facts.ts';

/**
 * The order here is the order of the groups in the full menu. MenuGroup is derived from this list,
 * so a name added here won't compile until GROUP_ITEMS has an entry for it.
 */
const ALL = ['open', 'ask', 'organise', 'share', 'rename', 'delete'] as const;
export type MenuGroup = (typeof ALL)[number];
export const ALL_GROUPS: readonly MenuGroup[] = ALL;
/** The session's own page has a button of its own for sharing. */
export const MORE_GROUPS: readonly MenuGroup[] = ALL.filter((group) => group !== 'share');
export const SHARE_GROUP: readonly MenuGroup[] = ['share'];

export type ExportKind = 'transcript' | 'summary' | 'audio';
export type CopyKind = 'notes' | 'transcript';

/**
 * The same context has to serve for building the menu and for reading the choice. A tag's id is a
 * place in the vocabulary, so with a list that changed in between, 'tag:1' would mean another tag.
 */
export interface SessionMenuContext {
  sessions: readonly LibrarySession[];
  vocabulary: readonly string[];
  /**
   * These decide what is greyed or left out for a single session. With several selected, the items
   * don't depend on them.
   */
  facts: SessionFacts;
  /** The page copies the notes by a key, too. */
  copyKey: boolean;
  canOpenElsewhere: boolean;
  canAsk: boolean;
  /**
   * When this is empty and canAsk is false, the whole group for asking is left out.
   */
  handTo: readonly AgentChoice[];
  recentThreads: readonly RecentThread[];
  shareAsTask: boolean;
  /** `options`: the page asks what the link shows before it makes one. */
  copyLink?: { ready: boolean; options: boolean };
}

export function sessionMenu(
  context: SessionMenuContext,
  groups: readonly MenuGroup[] = ALL_GROUPS,
): MenuEntry[] {
  // Groups come in the order they are asked for. One that has nothing to offer for these sessions
  // gives an empty list instead of greyed items.
  return joinGroups(groups.map((group) => GROUP_ITEMS[group](context)));
}

const GROUP_ITEMS: Record<MenuGroup, (context: SessionMenuContext) => MenuEntry[]> = {
  open({ sessions: [session, ...others], canOpenElsewhere }) {
    // Opening and transcribing take exactly one session, so none or several give no items here.
    if (!session || others.length > 0) return [];
    const { processing } = session;
    // Being in processing isn't enough: the item is there only for a state whose copy names an
    // action. A session without processing doesn't get it.
    const canTranscribe = processing && processingCopy(processing)?.action !== undefined;
    return [
      ...(canOpenElsewhere ? OPEN_ELSEWHERE : []),
      ...(canTranscribe ? [{ id: 'transcribe', label: t('menu.ctx.transcribe') }] : []),
    ];
  },

  ask({ sessions, facts, canAsk, handTo, recentThreads }) {
    if (!canAsk && handTo.length === 0) return [];
    // An explicit askable wins in both directions, and hasTranscript counts only where askable is
    // undefined. So a live meeting with askable true can be asked about while hasTranscript is
    // false. Several sessions are enabled whatever the facts say.
    const enabled = sessions.length > 1 || (facts.askable ?? facts.hasTranscript);
    return sendToMenuItems(handTo, { threads: recentThreads, enabled });
  },

  organise: ({ sessions, vocabulary }) => [pinItem(sessions), tagsItem(vocabulary, sessions)],

  share(context) {
    const { sessions, facts, copyKey, copyLink, shareAsTask } = context;
    const exports = { id: 'export', label: t('menu.ctx.export'), submenu: exportItems(context) };
    // Copying, linking and sharing as a task each work on one session, so a selection of several
    // keeps just the export submenu.
    if (sessions.length !== 1) return [exports];
    return [
      {
        id: 'copy:notes',
        label: t('menu.ctx.copy-notes'),
        ...(copyKey && { accelerator: 'Shift+CommandOrControl+C' }),
        ...onceReady(facts.hasNotes, t('menu.ctx.when-notes-ready')),
      },
      {
        id: 'copy:transcript',
        label: t('menu.ctx.copy-transcript'),
        ...onceReady(facts.hasTranscript, t('menu.ctx.when-transcript-ready')),
      },
      ...(copyLink ? [linkItem(copyLink)] : []),
      { separator: true },
      exports,
      ...(shareAsTask ? [{ id: 'share-task', label: t('menu.ctx.share-task') }] : []),
    ];
  },

  rename: ({ sessions }) =>
    sessions.length === 1 ? [{ id: 'rename', label: t('session-actions.rename') }] : [],

  delete: ({ sessions: { length: count } }) => [
    {
      id: 'delete',
      label: count === 1 ? t('menu.ctx.delete-session') : t('menu.ctx.delete-sessions', { count }),
      accelerator: 'Backspace',
    },
  ],
};

/**
 * The id decides what happens later: 'share-link' leads chooseSession to shareLink, which opens
 * the page's own controls, and 'link' leads to copyLink, which copies at once. Both wait for the
 * notes.
 */
function linkItem({ ready, options }: NonNullable<SessionMenuContext['copyLink']>): MenuItem {
  return {
    ...(options
      ? { id: 'share-link', label: t('menu.ctx.share-link') }
      : { id: 'link', label: t('menu.ctx.copy-link') }),
    ...onceReady(ready, t('menu.ctx.when-notes-ready')),
  };
}

/**
 * Meant to be spread into an item. When ready it adds no keys at all, so the item keeps the menu's
 * default of being enabled; otherwise the item is grey and the sublabel says what it waits for.
 */
function onceReady(isReady: boolean, sublabel: string): Pick<MenuItem, 'enabled' | 'sublabel'> {
  return isReady ? {} : { enabled: false, sublabel };
}

function exportItems({ sessions: { length: count }, facts }: SessionMenuContext): MenuItem[] {
  // Several sessions get all three kinds without a look at the facts. Those that turn out to have
  // nothing of the chosen kind are counted as skipped when the export runs.
  if (count !== 1) {
    return [
      { id: 'export:transcript', label: t('menu.ctx.export-transcripts', { count }) },
      { id: 'export:summary', label: t('menu.ctx.export-summaries', { count }) },
      { id: 'export:audio', label: t('menu.ctx.export-audios', { count }) },
    ];
  }
  // For one session a missing transcript or summary is greyed, while missing audio takes its item
  // away.
  return [
    {
      id: 'export:transcript',
      label: t('menu.ctx.export-transcript'),
      ...greyedUnless(facts.hasTranscript),
    },
    { id: 'export:summary', label: t('menu.ctx.export-summary'), ...greyedUnless(facts.hasNotes) },
    ...(facts.hasAudio ? [{ id: 'export:audio', label: t('menu.ctx.export-audio') }] : []),
  ];
}

/**
 * None of these is told which session is meant: whoever passes them has already bound them to the
 * sessions the menu was made for.
 */
export interface SessionMenuActions {
  open: (how: Elsewhere) => void;
  transcribe: () => void;
  sendTo: (pick: RecipientPick) => void;
  tag: (change: 'new' | TagChange) => void;
  pin: (pinned: boolean) => void;
  copy: (kind: CopyKind) => void;
  copyLink: () => void;
  shareLink: () => void;
  export: (kind: ExportKind) => void;
  shareAsTask: () => void;
  rename: () => void;
  delete: () => void;
}

/** Does what was chosen in the menu that was made with this context. */
export function chooseSession(id: string, context: SessionMenuContext, actions: SessionMenuActions) {
  // Ids with a variable part are tried first, by the helpers that belong to their items, and each
  // result that is falsy passes the id on. 'tag:1' ends here, 'send:noriva' at the next step,
  // 'open:window' at the third, and fixed ids such as 'rename' reach the switch.
  const change = tagChoice(id, context.vocabulary, context.sessions);
  if (change) return actions.tag(change);
  const pick = sendToChoice(id, context.recentThreads);
  if (pick) return actions.sendTo(pick);
  const elsewhere = openChoice(id);
  if (elsewhere) return actions.open(elsewhere);
  switch (id) {
    case 'transcribe':
      return actions.transcribe();
    case 'pin':
    case 'unpin':
      // Both ids share one action: 'pin' gives true and 'unpin' gives false.
      return actions.pin(id === 'pin');
    case 'copy:notes':
      return actions.copy('notes');
    case 'copy:transcript':
      return actions.copy('transcript');
    case 'link':
      return actions.copyLink();
    case 'share-link':
      return actions.shareLink();
    case 'export:transcript':
      return actions.export('transcript');
    case 'export:summary':
      return actions.export('summary');
    case 'export:audio':
      return actions.export('audio');
    case 'share-task':
      return actions.shareAsTask();
    case 'rename':
      return actions.rename();
    case 'delete':
      // There is no default case, so an id that nothing recognises runs no action.
      return actions.delete();
  }
}

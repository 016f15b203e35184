/** The menu of one file of the library or of several, and what was chosen there. */
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { joinGroups, OPEN_ELSEWHERE, openChoice } from '../../kit/menus/menu-items.ts';
import { sendToChoice, sendToMenuItems } from '../../kit/menus/send-to-items.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import { tagChoice, tagsItem } from '../../kit/tags/tags.ts';
import type { RecentThread } from '../../kit/threads/recent-threads.ts';
import type { AgentChoice, RecipientPick } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';

export interface FileMenuContext {
  /** At least one. */
  files: readonly LibraryFile[];
  /** The names of all tags, as the menu lists them. */
  vocabulary: readonly string[];
  /**
   * Only `false` takes the preview out of the menu. While this is undefined, the entry is offered.
   */
  quickLook: boolean | undefined;
  agents: readonly AgentChoice[];
  threads: readonly RecentThread[];
}

/**
 * The order here is the order in the menu: `fileMenu` shows groups as they are passed, and
 * `moreGroups` filters this list without moving anything.
 */
const ALL = ['system', 'open', 'ask', 'organise', 'share', 'rename', 'delete'] as const;
type Group = (typeof ALL)[number];

/** The menu of a button beside one that asks the product AI, and mostly beside those that open the file. */
export function moreGroups({ agents }: Pick<FileMenuContext, 'agents'>, withWays = false): Group[] {
  // With no agents and `withWays` false, this leaves open, organise, share, rename and delete. One
  // agent brings ask back, between open and organise.
  return ALL.filter((group) => (group !== 'system' || withWays) && (group !== 'ask' || agents.length > 0));
}

/**
 * Builds the entries of all groups first, then picks those that were asked for and suit the number
 * of files. The ids given here are what `chooseFile` later has to recognise, so the two must
 * change together.
 */
export function fileMenu(context: FileMenuContext, groups: readonly Group[] = ALL): MenuEntry[] {
  const { files, vocabulary, quickLook, agents, threads } = context;
  // Read for its session alone. That entry sits in a group shown for a single file, so it does not
  // matter here that further files may have other sessions.
  const [first] = files;
  const count = files.length;
  const isOne = count === 1;

  const items: Record<Group, MenuEntry[]> = {
    system: [
      ...(quickLook === false ? [] : [{ id: 'preview', label: t('menu.ctx.preview'), accelerator: 'Space' }]),
      { id: 'open', label: t('menu.ctx.open-default'), accelerator: 'Return' },
      { id: 'reveal', label: onThis(t('menu.ctx.reveal')) },
    ],
    open: [
      ...OPEN_ELSEWHERE,
      ...(first?.sessionId ? [{ id: 'open:session', label: t('menu.ctx.open-session') }] : []),
    ],
    ask: sendToMenuItems(agents, { threads }),
    organise: [tagsItem(vocabulary, files)],
    share: [
      { id: 'download', label: isOne ? t('menu.ctx.download') : t('menu.ctx.download-files', { count }) },
    ],
    rename: [{ id: 'rename', label: t('session-actions.rename') }],
    delete: [
      {
        id: 'delete',
        label: isOne ? t('menu.ctx.delete-file') : t('menu.ctx.delete-files', { count }),
        accelerator: 'Backspace',
      },
    ],
  };
  // These act on a single file. For two files the full menu comes down to ask, organise, share and
  // delete, and the last two then carry the count in their labels.
  const forOne: readonly Group[] = ['system', 'open', 'rename'];
  const shown = groups.filter((group) => isOne || !forOne.includes(group));
  return joinGroups(shown.map((group) => items[group]));
}

export interface FileMenuActions {
  preview: () => void;
  open: () => void;
  reveal: () => void;
  openElsewhere: (how: Elsewhere) => void;
  openSession: () => void;
  sendTo: (pick: RecipientPick) => void;
  /**
   * Either `new`, or the tags to add and to remove: `{ add: [], remove: ['Sea'] }` where the one
   * chosen file already has Sea.
   */
  tag: (choice: 'new' | TagChange) => void;
  download: () => void;
  rename: () => void;
  delete: () => void;
}

/** The items that are named like what they do. */
const PLAIN = ['preview', 'open', 'reveal', 'download', 'rename', 'delete'] as const;

/**
 * Turns the id of a chosen entry into one call of an action. The context has to be the one the
 * menu was built from, because an id such as `tag:0` has a meaning only together with the
 * vocabulary and files of that moment.
 */
export function chooseFile(id: string, context: FileMenuContext, actions: FileMenuActions): void {
  const tag = tagChoice(id, context.vocabulary, context.files);
  const recipient = sendToChoice(id, context.threads);
  const how = openChoice(id);
  // Found by comparing with the list rather than by looking the id up in `actions`, so an
  // inherited name such as `constructor` matches nothing.
  const plain = PLAIN.find((each) => each === id);
  // The first match wins, and an id that nothing recognises does nothing.
  if (tag) actions.tag(tag);
  else if (recipient) actions.sendTo(recipient);
  else if (how) actions.openElsewhere(how);
  else if (id === 'open:session') actions.openSession();
  else if (plain) actions[plain]();
}

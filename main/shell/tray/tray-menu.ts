/**
 * The menu of the tray item: what can be begun or ended from anywhere, and what waits for the person. It is described
 * as a whole from what the application knows at the moment.
 */
import { language, t } from '../../../catalogs/app-language.ts';
import { forDevice } from '../../../catalogs/device-wording.ts';
import type { CoreStatus } from '../../agents/daemon/core-status.ts';
import { formatElapsed } from '../../base/values/elapsed.ts';
import { instantOf } from '../../base/values/instants.ts';
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import type { PauseLength } from '../../meetings/meeting-preferences.ts';
import { pausedUntilText } from '../../meetings/paused-until.ts';
import { hint, type MenuItem, row, SEPARATOR } from '../menus/menu-row.ts';
import type { UpdateMenuItem } from '../updates/updater.ts';
import { type Attention, attentionRows } from './attention-rows.ts';
import type { DictationMenu } from './dictation-menu.ts';
import type { TrayActions } from './tray-actions.ts';

/** The row whose text goes on with the time. It is changed where it stands, so that an open menu stays open. */
export const RUNNING_TIME_ID = 'running-time';

export type TrayStatus = Pick<CoreStatus, 'meeting' | 'conversations'>;

export interface TrayContext extends Attention {
  platform: NodeJS.Platform;
  /** Milliseconds, like the end of a pause. */
  now: number;
  pausedUntil?: number;
  /** The system's, for the end of the pause. */
  hourCycle?: HourCycle;
  /** The keys that open Noriva from anywhere, while the system gives them. */
  openShortcut: string | null;
  /** Whether meeting notes can be taken for this account, on this computer. */
  meetingCapture: boolean;
  /** The shortcut that starts them; taken when another application holds its keys. */
  meetingShortcut: { accelerator: string | null; taken: boolean };
  takingNotesIcon: MenuItem['icon'];
  /** None while dictation is off. */
  dictation?: DictationMenu;
}

export function buildTrayMenu(
  status: TrayStatus,
  actions: TrayActions,
  updateItem: UpdateMenuItem | undefined,
  context: TrayContext,
): MenuItem[] {
  const { meetingCapture, dictation, platform, openShortcut } = context;
  // A Mac's open menu answers to the keys that it shows, and that of Windows to none.
  const openKeys = platform === 'win32' ? openShortcut : 'CommandOrControl+0';
  const groups = [
    meetingCapture ? meetingRows(status, actions, context) : [],
    dictation ? dictationRows(dictation, actions) : [],
    attentionRows(status.conversations, actions, context),
    meetingCapture ? [pauseRow(status, actions, context)] : [],
    [
      { ...row(t('tray.open-noriva'), actions.openNoriva), ...hint(openKeys) },
      {
        ...row(t('account.settings'), () => actions.openSettings()),
        ...hint('CommandOrControl+,'),
      },
      ...(updateItem ? [updateItem] : []),
    ],
    [{ ...row(t('tray.quit'), actions.quit), ...hint('CommandOrControl+Q') }],
  ];
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, place) => (place > 0 ? [SEPARATOR, ...group] : group));
}

function meetingRows({ meeting }: TrayStatus, actions: TrayActions, context: TrayContext): MenuItem[] {
  const { now, pausedUntil, hourCycle, meetingShortcut, takingNotesIcon, platform } = context;
  if (meeting.active) {
    const { appName, startedAt } = meeting.active;
    const time = formatElapsed(now - (instantOf(startedAt) ?? now));
    return [
      {
        id: RUNNING_TIME_ID,
        label: t('tray.taking-notes', { app: appName, elapsed: time }),
        icon: takingNotesIcon,
        enabled: false,
      },
      row(t('tray.end-meeting'), actions.endMeeting),
    ];
  }
  if (pausedUntil !== undefined) {
    const shown = { hour: 'numeric', minute: '2-digit', hourCycle } as const;
    const time = pausedUntilText(pausedUntil, now, t, (end) => end.toLocaleTimeString(language, shown));
    const sublabel = t('settings.meetings.paused-until', { time });
    return [{ ...row(t('tray.resume-meeting-notes'), actions.resumeMeetingNotes), sublabel }];
  }
  if (!meeting.enabled) {
    const sublabel = forDevice(t('settings.meetings.not-set-up'), platform === 'win32', 'this', language);
    return [{ ...row(t('tray.start-meeting-notes'), undefined), sublabel }];
  }
  const keys = meetingShortcut.taken
    ? { sublabel: t('tray.shortcut-taken') }
    : hint(meetingShortcut.accelerator);
  return [{ ...row(t('tray.start-meeting-notes'), actions.startMeetingNotes), ...keys }];
}

function pauseRow({ meeting }: TrayStatus, actions: TrayActions, { pausedUntil }: TrayContext): MenuItem {
  const { pauseMeetingNotes, openSettings } = actions;
  const pause = (length: PauseLength) => () => pauseMeetingNotes(length);
  return {
    label: t('tray.pause.title'),
    enabled: meeting.enabled || pausedUntil !== undefined,
    submenu: [
      row(t('tray.pause.hour'), pause('hour')),
      row(t('tray.pause.tomorrow'), pause('tomorrow')),
      SEPARATOR,
      row(t('tray.pause.turn-off'), () => openSettings('meetings')),
    ],
  };
}

function dictationRows(dictation: DictationMenu, actions: TrayActions): MenuItem[] {
  const { listening, key, pasteLast, hasLast } = dictation;
  const start = key ? `${t('tray.start-dictation')} · ${key}` : t('tray.start-dictation');
  return [
    row(listening ? t('tray.stop-dictation') : start, actions.startDictation),
    {
      ...row(t('tray.paste-last-dictation'), hasLast ? actions.pasteLastDictation : undefined),
      ...hint(pasteLast),
    },
    row(t('tray.dictation-history'), actions.openDictationHistory),
    { label: t('tray.dictation-microphone'), submenu: microphoneRows(dictation, actions) },
  ];
}

/** An unplugged microphone stays chosen for when it comes back; until then the system's is used. */
function microphoneRows(
  { microphone, inputs }: DictationMenu,
  { setDictationMicrophone: choose }: TrayActions,
): MenuItem[] {
  const used = inputs.find(({ uid }) => uid === microphone)?.uid ?? null;
  const choices = [{ uid: null, name: t('tray.dictation-microphone-auto') }, ...inputs];
  return choices.map(({ uid, name }) => {
    const checked = uid === used;
    return {
      // Two microphones may have one name.
      id: `microphone:${uid}`,
      label: name,
      type: 'checkbox',
      checked,
      click(item) {
        // The system has turned the mark already; it is the preference that says where it belongs.
        item.checked = checked;
        choose(uid);
      },
    };
  });
}

/**
 * Whether two menus differ in no more than the running time. What a row does has no text: rows that lead to different
 * things have different ids.
 */
export function readsLike(menu: readonly MenuItem[], other: readonly MenuItem[]): boolean {
  return (
    JSON.stringify(menu.map(withoutTime)) === JSON.stringify(other.map(withoutTime)) &&
    menu.every(({ icon }, place) => icon === other[place]?.icon)
  );
}

const withoutTime = (item: MenuItem) => (item.id === RUNNING_TIME_ID ? { ...item, label: '' } : item);

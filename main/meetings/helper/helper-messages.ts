/** Reads what the helper says of meetings. A message with a field of the wrong kind reads as nothing. */
import {
  booleanOf,
  isFiniteNumber,
  isRecord,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  textsOf,
} from '../../base/values/stored-values.ts';
import { deviceSendFile } from '../../files/device-file.ts';
import type { DeviceFile } from '../../files/send-file.ts';
import type { ActiveMeeting } from '../active-meeting.ts';
import { MEETING_APP_SETTINGS, type MeetingAppRow } from '../meeting-app.ts';
import { type MeetingInput, meetingDevices } from '../meeting-devices.ts';
import type { HelperPanelMessage, MeetingMessage, ReportedEvent } from './helper-protocol.ts';

const MAX_ASK_FILES = 10;
const MAX_ASK_FILE_BYTES = 500 * 1024 * 1024;

/** A message of the helper; nothing also for dictation's, which have a reader of their own. */
export function parseHelperMessage(message: unknown): MeetingMessage | HelperPanelMessage | undefined {
  return isRecord(message) ? (meetingMessage(message) ?? panelMessage(message)) : undefined;
}

function meetingMessage(message: StoredRecord): MeetingMessage | undefined {
  const { type } = message;
  const meetingId = textOf(message.meetingId);
  const bundleId = textOf(message.bundleId);
  switch (type) {
    case 'pcm': {
      const { t, data } = message;
      const source = oneOf(['mic', 'system'], message.source);
      const isWhole = meetingId !== undefined && source && isFiniteNumber(t) && typeof data === 'string';
      return isWhole ? { type, meetingId, source, t, data } : undefined;
    }
    case 'ready':
      return Array.isArray(message.capabilities)
        ? { type, capabilities: textsOf(message.capabilities) }
        : { type };
    case 'status':
      return { type, active: activeMeeting(message.active) };
    case 'meeting':
      return meetingId === undefined ? undefined : reportOf(meetingId, message);
    case 'meetingDeferred':
      return present({ type, meetingId, reason: textOf(message.reason) });
    case 'discardFailed':
      return { type };
    case 'devices': {
      const choice = meetingDevices(message);
      return choice && { type, ...choice };
    }
    case 'inputs':
      return { type, inputs: readAll(message.inputs, inputOf) };
    case 'apps':
      return { type, apps: readAll(message.apps, appRowOf) };
    case 'appSetting': {
      const setting = oneOf(MEETING_APP_SETTINGS, message.setting);
      return bundleId !== undefined && setting ? { type, bundleId, setting } : undefined;
    }
    case 'permissionNeeded':
      return { type, bundleId: bundleId ?? null };
    case 'heldCallEnded':
      return bundleId === undefined ? undefined : { type, bundleId };
    case 'error':
      return { type, message: textOf(message.message) ?? 'unknown' };
  }
}

function panelMessage(message: StoredRecord): HelperPanelMessage | undefined {
  const { type, meetingId, lineId, requestId, baseRev, text, always } = message;
  if (type === 'openNoriva') return present({ type, tab: oneOf(['transcript', 'notes'], message.tab) });
  if (type === 'endingClosed' || type === 'openSettings') return { type };
  if (typeof meetingId !== 'string') return undefined;
  switch (type) {
    case 'useLiveText':
    case 'dismissLanguageHint':
    case 'askOpen':
      return { type, meetingId };
    case 'addToNotes':
      return typeof lineId === 'string' ? { type, meetingId, lineId } : undefined;
    case 'notesEdit':
      return isFiniteNumber(baseRev) && typeof text === 'string'
        ? { type, meetingId, baseRev, text }
        : undefined;
    case 'useAfterMeeting':
      return typeof always === 'boolean' ? { type, meetingId, always } : undefined;
    case 'askAddToNotes':
      return typeof requestId === 'string' ? { type, meetingId, requestId } : undefined;
    case 'ask': {
      const question = textOf(message.question)?.trim();
      const files = askFiles(message.files);
      if (typeof requestId !== 'string' || question === undefined || !files) return undefined;
      return question || files.length > 0 ? { type, meetingId, requestId, question, files } : undefined;
    }
  }
}

/** The files of a question; nothing when a single one is bad: it is not asked about a part of them. */
export function askFiles(value: unknown): DeviceFile[] | undefined {
  if (value === undefined) return [];
  if (!Array.isArray(value) || value.length > MAX_ASK_FILES) return undefined;
  const files = readAll(value, (file) => deviceSendFile(file, MAX_ASK_FILE_BYTES));
  return files.length === value.length ? files : undefined;
}

function activeMeeting(value: unknown): ActiveMeeting | null {
  const { meetingId, continuesMeetingId, appName, startedAt, paused } = recordOf(value);
  if (typeof appName !== 'string' || typeof startedAt !== 'string') return null;
  return present({
    meetingId: textOf(meetingId),
    continuesMeetingId: textOf(continuesMeetingId),
    appName,
    startedAt,
    paused: paused === true,
  });
}

function reportOf(meetingId: string, report: StoredRecord): MeetingMessage {
  const { file, durationSeconds } = recordOf(report.audio);
  return present({
    type: 'meeting',
    meetingId,
    status: textOf(report.status),
    startedAt: textOf(report.startedAt) ?? '',
    appName: textOf(report.appName) ?? null,
    audio: typeof file === 'string' && isFiniteNumber(durationSeconds) ? { file, durationSeconds } : null,
    events: readAll(report.events, eventOf),
  });
}

export function eventOf(value: unknown): ReportedEvent | undefined {
  const { atSeconds, kind, detail } = recordOf(value);
  if (typeof kind !== 'string') return undefined;
  return { atSeconds: numberOf(atSeconds) ?? 0, kind, detail: textOf(detail) ?? '' };
}

export function inputOf(value: unknown): MeetingInput | undefined {
  const { uid, name, transport, isDefault } = recordOf(value);
  if (typeof uid !== 'string' || typeof name !== 'string' || typeof transport !== 'string') return undefined;
  return present({ uid, name, transport, isDefault: booleanOf(isDefault) });
}

function appRowOf(value: unknown): MeetingAppRow | undefined {
  const { bundleId, name, path, ...row } = recordOf(value);
  const kind = oneOf(['native', 'browser'], row.kind);
  const group = oneOf(['meeting', 'other', 'dictation'], row.group);
  const setting = oneOf(MEETING_APP_SETTINGS, row.setting);
  if (typeof bundleId !== 'string' || typeof name !== 'string' || !kind || !group || !setting)
    return undefined;
  return path === null || typeof path === 'string'
    ? { bundleId, name, path, kind, group, setting }
    : undefined;
}

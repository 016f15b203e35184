/*
 * Checks what a page asks of the core and its meeting features, then calls the service concerned.
 * Choices must come from fixed lists. Apps and icon paths must match a row in the core's current
 * status, so those requests ask for the status first and act afterwards.
 */
import { MEETING_APP_SETTINGS, type MeetingAppRow } from '../../meetings/meeting-app.ts';
import { meetingDevices } from '../../meetings/meeting-devices.ts';
import { MEETING_TRANSCRIBE } from '../../meetings/meeting-notes-state.ts';
import { fail, flag, oneOf } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Core = typeof IpcInvoke.core;
type Operations = ServiceOf<Core>;
type AgentOperations = ServiceOf<typeof IpcInvoke.agents>;

export interface CoreDeps {
  core: Pick<Operations, 'getStatus' | 'setMeetingApp'> &
    Pick<AgentOperations, 'refreshUsage' | 'revokeGrant'>;
  /**
   * The names are shorter than those of the requests, but the types are taken from the request
   * table, so a changed request shows up here as a type error.
   */
  meetingNotes: {
    start: Operations['startMeetingNotes'];
    resume: Operations['resumeMeetingNotes'];
    setTranscribe: Operations['setMeetingTranscribe'];
    setDevices: Operations['setMeetingDevices'];
    answerExplainer: Operations['answerMeetingExplainer'];
  };
  meetingApps: { add: Operations['addMeetingApp']; icon: Operations['meetingAppIcon'] };
}

export function coreHandlers({ core, meetingNotes, meetingApps }: CoreDeps): Handlers<Core> {
  /** A page may name only what the core itself listed. */
  async function listed(field: 'bundleId' | 'path', value: unknown, name: string): Promise<string> {
    // The status is asked for anew on each call, so an app is compared with the core's latest list
    // and not with one kept from before.
    const { meetingApps: rows } = await core.getStatus();
    // Rows without a value in this field are skipped. Otherwise a page that sends null would match
    // the first such row.
    const found = rows.find((row: MeetingAppRow) => row[field] !== null && row[field] === value);
    // The result is the row's own value, which is known to be text, whereas the page's value is
    // still of unknown type.
    return found?.[field] ?? fail(name);
  }

  return {
    getStatus: handle(() => core.getStatus()),
    startMeetingNotes: handle(() => meetingNotes.start()),
    setMeetingApp: handle(async (app, setting) => {
      // The app is looked up before the setting is checked, so an unlisted app with a bad setting
      // is refused for the app.
      const bundleId = await listed('bundleId', app, 'app');
      await core.setMeetingApp(bundleId, oneOf(setting, MEETING_APP_SETTINGS, 'setting'));
    }),
    addMeetingApp: handle(() => meetingApps.add()),
    meetingAppIcon: handle(async (path) => meetingApps.icon(await listed('path', path, 'path'))),
    resumeMeetingNotes: handle(() => meetingNotes.resume()),
    setMeetingTranscribe: handle((mode) =>
      meetingNotes.setTranscribe(oneOf(mode, MEETING_TRANSCRIBE, 'mode')),
    ),
    setMeetingDevices: handle((devices) =>
      meetingNotes.setDevices(meetingDevices(devices) ?? fail('devices')),
    ),
    answerMeetingExplainer: handle((proceed) => meetingNotes.answerExplainer(flag(proceed, 'answer'))),
  };
}

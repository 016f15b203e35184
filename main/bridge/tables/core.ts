/*
 * Declares the requests that read the core's status and control meeting notes: starting and
 * resuming them, and choosing apps, devices and the way of transcribing. The changes answer
 * nothing, so the status after one comes from `getStatus` or from the `core.onChange` event, which
 * carries the same type.
 */
import type { CoreStatus } from '../../agents/daemon/core-status.ts';
import type { MeetingAppSetting } from '../../meetings/meeting-app.ts';
import type { DeviceChoice } from '../../meetings/meeting-devices.ts';
import type { MeetingTranscribe } from '../../meetings/meeting-notes-state.ts';
import { request } from './operation.ts';

/**
 * `setMeetingApp` names an app by its bundle id, but `meetingAppIcon` wants a path.
 * `addMeetingApp` takes no argument, so the page doesn't say which app it means. A null icon is a
 * normal answer that the page must be able to draw without.
 */
export const core = {
  getStatus: request<() => CoreStatus>(0),
  startMeetingNotes: request<() => void>(0),
  setMeetingApp: request<(bundleId: string, setting: MeetingAppSetting) => void>(2),
  addMeetingApp: request<() => void>(0),
  /** A picture as a data address. */
  meetingAppIcon: request<(path: string) => string | null>(1),
  resumeMeetingNotes: request<() => void>(0),
  setMeetingTranscribe: request<(mode: MeetingTranscribe) => void>(1),
  setMeetingDevices: request<(devices: DeviceChoice) => void>(1),
  answerMeetingExplainer: request<(proceed: boolean) => void>(1),
};

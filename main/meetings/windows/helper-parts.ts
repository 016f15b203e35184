/** The parts of one run of the Windows helper, each given what it needs of the others. */
import { dirname, join } from 'node:path';
import type { MeetingPanel } from '../../live/panel/panel-messages.ts';
import { type CallWatch, watchCalls } from './calls/call-watch.ts';
import { createEndingCapsule, type EndingCapsule } from './cards/ending-capsule.ts';
import { createMeetingFolders, type MeetingFolders } from './folders/meeting-folders.ts';
import type { HelperContext } from './helper-context.ts';
import type { MeetingRecorder } from './recorder/meeting-recorder.ts';
import { createDeviceChoices, type DeviceChoices } from './recordings/device-choices.ts';
import { createMeetingReports, type MeetingReports } from './recordings/meeting-reports.ts';
import { createRecordings, type Recordings } from './recordings/recordings.ts';
import { createStartConditions, type StartConditions } from './start-conditions.ts';
import type { WindowsHelperDeps } from './windows-helper.ts';

export interface HelperParts {
  context: HelperContext;
  recorder: MeetingRecorder;
  panel: MeetingPanel;
  conditions: StartConditions;
  folders: MeetingFolders;
  calls: CallWatch;
  devices: DeviceChoices;
  reports: MeetingReports;
  recordings: Recordings;
  ending: EndingCapsule;
}

export function createHelperParts(
  deps: WindowsHelperDeps,
  context: HelperContext,
  isShuttingDown: () => boolean,
): HelperParts {
  const { dataDirectory, detection, appAudio, remux, history, newId } = deps;
  const recorder = deps.recorder();
  const panel = deps.panel();
  const conditions = createStartConditions(deps.meetings, () => !isShuttingDown() && deps.canStartMeeting());
  const folders = createMeetingFolders(dataDirectory);
  const ending = createEndingCapsule(context);
  const hasMeeting = () => recordings.activeOrStarting() !== undefined;

  const calls = watchCalls({
    context,
    detection,
    conditions,
    hasMeeting,
    prompted() {
      ending.remove();
      recordings.forgetRefusal();
      void context.enqueue(recordings.keep);
    },
    start: (app, continuesMeetingId) => recordings.start(app, continuesMeetingId),
    callEnded: () => recordings.end('the call ended'),
  });
  const devices = createDeviceChoices({ context, recorder, appAudio, active: () => recordings.active() });
  const reports = createMeetingReports({
    context,
    folders,
    ledger: deps.discardLedger ?? join(dirname(dataDirectory), 'meeting-discards.txt'),
    remux,
    reportedWithAudio(meetingId) {
      if (!hasMeeting() && !isShuttingDown() && recordings.isLatest(meetingId)) ending.showWriting(meetingId);
    },
  });
  const recordings: Recordings = createRecordings({
    context,
    recorder,
    folders,
    reports,
    conditions,
    detector: calls.detector,
    panel,
    choice: devices.choice,
    newId,
    history,
    started: ending.remove,
  });

  return { context, recorder, panel, conditions, folders, calls, devices, reports, recordings, ending };
}

import { present } from '../../../base/values/stored-values.ts';
import type { PanelState } from '../../../live/panel/panel-messages.ts';
import type { HelperParts } from '../helper-parts.ts';
import { recordedSeconds } from '../recordings/captured-meeting.ts';

/** The panel shows one thing at a time: the first of these that there is. */
export function panelState({ recordings, calls, devices, ending, context }: HelperParts): PanelState {
  const { now, elapsed } = context;
  const meeting = recordings.active();
  if (meeting) {
    const otherCall = calls.otherCall.subject();
    return present({
      kind: 'meeting',
      meetingId: meeting.manifest.meetingId,
      app: meeting.manifest.appName,
      seconds: recordedSeconds(meeting),
      at: now(),
      paused: meeting.since === undefined,
      otherCall: otherCall && { app: otherCall.name, included: !devices.hearsOnlyItsApp(meeting) },
      devices: devices.ofPanel(meeting),
      note: meeting.note,
    });
  }
  const prompt = calls.prompt();
  if (prompt) {
    const until = prompt.until && now() + prompt.until - elapsed();
    return present({ kind: 'prompt', ...prompt, app: prompt.app.name, until });
  }
  const mistake = recordings.mistake.subject();
  if (mistake) return { kind: 'mistake', meetingId: mistake.meetingId };
  const refused = recordings.refused();
  if (refused) return { kind: 'problem', problem: refused.problem };
  return ending.state() ?? { kind: 'hidden' };
}

export function drawPanel(parts: HelperParts): void {
  const { panel, recordings, calls } = parts;
  const state = panelState(parts);
  const prompted = state.kind === 'prompt' ? calls.prompt()?.app : undefined;
  const app = recordings.active()?.app ?? prompted;
  panel.show(state, app && calls.windowOf(app.id), prompted?.path);
}

/**
 * What the windows may offer, from everything that has a say in it. Whoever changes something of it has it pushed
 * here: the services that depend on it follow first, and the windows are told only what is new to them.
 */
import { CONTEXT_LAYER, DICTATION } from '../../account/feature-flags.ts';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';
import type { MeetingNotesState } from '../../meetings/meeting-notes-state.ts';
import type { Announcement } from '../news/whats-new.ts';
import type { Experiments } from './experiments.ts';
import type { ExperimentsState } from './experiments-state.ts';
import type { TovraAccessService } from './tovra-access.ts';

export interface FeaturePushDeps {
  experiments: Pick<Experiments, 'flags'>;
  tovraAccess: Pick<TovraAccessService, 'state'>;
  needsYou: { refreshSettings: Step };
  syncMeetingShortcut: Step;
  /** Tells the main windows. */
  experimentsChanged: (state: ExperimentsState) => void;
  refreshMenus: Step;
  announcements: { items: () => Announcement[] };
  /** It can't run on a computer without the helpers. */
  dictation: { canRun: () => boolean; sync: Step };
  /** It may be on for this account; `state` is how it is set up here. */
  meetingCapture: { isOn: () => boolean; reconcile: Step; state: () => MeetingNotesState };
}

const run = withoutWaiting('[features] a service could not follow a change:');

export function createFeaturePush(deps: FeaturePushDeps) {
  const { experiments, tovraAccess, announcements, meetingCapture, dictation } = deps;
  let lastExperiments = '';
  let lastContextLayer = false;

  function experimentsState(): ExperimentsState {
    const flags = experiments.flags();
    const tovra = tovraAccess.state();
    const isCapturing = meetingCapture.isOn();
    return {
      meetingCapture: isCapturing,
      flags: dictation.canRun() ? flags : { ...flags, [DICTATION]: false },
      announcements: announcements.items(),
      ...(tovra && { tovra }),
      ...(isCapturing && { meetingNotes: meetingCapture.state() }),
    };
  }

  /** May be called again by what it calls: the last one finds nothing new. */
  function pushExperiments(): void {
    run(dictation.sync);
    run(meetingCapture.reconcile);
    const state = experimentsState();
    const text = JSON.stringify(state);
    if (text === lastExperiments) return;
    lastExperiments = text;

    const contextLayer = state.flags[CONTEXT_LAYER] === true;
    if (contextLayer !== lastContextLayer) {
      lastContextLayer = contextLayer;
      run(deps.needsYou.refreshSettings);
    }
    run(deps.syncMeetingShortcut);
    deps.experimentsChanged(state);
    run(deps.refreshMenus);
  }

  return { experimentsState, pushExperiments };
}

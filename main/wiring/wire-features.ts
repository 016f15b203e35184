/** The features of the account: read from the back end, followed by the services, told to the windows. */
import { app } from 'electron';
import type { QuarroApi } from '../account/back-end/back-end-client.ts';
import type { LocalData } from '../account/stores/local-data.ts';
import { recordOf, type StoredRecord } from '../base/values/stored-values.ts';
import { type Step, withoutWaiting } from '../base/without-waiting.ts';
import { createExperiments } from '../shell/features/experiments.ts';
import { createFeaturePush, type FeaturePushDeps } from '../shell/features/feature-push.ts';
import { createTovraAccess } from '../shell/features/tovra-access.ts';

type Pushed = Omit<FeaturePushDeps, 'experiments' | 'tovraAccess' | 'syncMeetingShortcut'>;

export interface FeatureSurroundings extends Pushed {
  api: Pick<QuarroApi, 'getExperiments' | 'getTovraIntegration' | 'setTovraEnabled'>;
  generation: () => number;
  localData: Pick<LocalData, 'open'>;
  /** Switches the shortcut that starts meeting notes. */
  syncMeeting: (available: boolean) => void;
  announcements: Pushed['announcements'] & {
    update: (payloads: StoredRecord, generation: number) => unknown;
  };

  /** The agents that come with the application. */
  acpCatalog?: { flagsChanged: Step };
  liveMeeting?: { sync: Step };
  dictationBar?: { sync: Step };
  currentConversation?: { refresh: Step };
}

const run = withoutWaiting('[features] a service could not follow the flags:');

export function wireFeatures(surroundings: FeatureSurroundings) {
  const { api, generation, localData, syncMeeting, announcements, meetingCapture } = surroundings;

  const experiments = createExperiments({
    api,
    generation,
    openStore: localData.open,
    onAnswer: ({ whatsNew }, begun) => announcements.update(recordOf(whatsNew), begun),
    now: Date.now,
  });
  const tovraAccess = createTovraAccess({
    api,
    enabled: experiments.tovraGadget,
    generation,
    onChange: () => pushExperiments(),
  });

  /** The system gives no keys before it is ready. */
  function syncMeetingShortcut(): void {
    if (app.isReady()) syncMeeting(meetingCapture?.isOn() ?? false);
  }

  const { experimentsState, pushExperiments } = createFeaturePush({
    ...surroundings,
    experiments,
    tovraAccess,
    syncMeetingShortcut,
  });

  async function refreshExperiments(): Promise<void> {
    await experiments.refresh();
    await tovraAccess.refresh();
  }

  experiments.onChange(() => {
    run(surroundings.acpCatalog?.flagsChanged);
    run(meetingCapture?.reconcile);
    run(surroundings.liveMeeting?.sync);
    run(surroundings.dictationBar?.sync);
    run(tovraAccess.refresh);
    pushExperiments();
    run(surroundings.currentConversation?.refresh);
  });

  return {
    experiments,
    tovraAccess,
    syncMeetingShortcut,
    push: pushExperiments,
    /** What pages ask. */
    get: experimentsState,
    refresh: refreshExperiments,
  };
}

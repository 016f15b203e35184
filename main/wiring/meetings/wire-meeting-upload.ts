/** What the meeting host calls when a meeting is over, joined to everything that has to hear of its arrival. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { Library } from '../../library/library.ts';
import { createMeetingOwners } from '../../meetings/host/meeting-owners.ts';
import { createMeetingDelivery, type MeetingDeliveryDeps } from '../../meetings/upload/meeting-delivery.ts';
import type { Analytics } from '../../shell/analytics/analytics.ts';
import type { WiredAttention } from '../shell/wire-attention.ts';
import type { WiredLive } from './wire-live.ts';

export interface MeetingUploadSurroundings
  extends Pick<MeetingDeliveryDeps, 'generation' | 'outbox' | 'meetingEnds'> {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  accountId: () => Promise<string | undefined>;
  apiFor: (owner: string) => QuarroApi;
  analytics: Pick<Analytics, 'capture'>;
  learn: { tick: (step: 'meeting', begun: number) => Promise<unknown> };
  library: Pick<Library, 'setUpload' | 'add'>;
  live: () => Pick<WiredLive, 'liveMeetings' | 'liveSession' | 'sessionNotes'>;
  attention: () => Pick<WiredAttention, 'notesReady' | 'notificationPermission'>;
}

export function wireMeetingUpload(surroundings: MeetingUploadSurroundings) {
  const { library, live, attention } = surroundings;
  const uploadProgress = createMeetingOwners(surroundings.inUserData('meeting-sessions.json'));
  return createMeetingDelivery({
    ...surroundings,
    account: surroundings.accountId,
    library,
    progress: uploadProgress,
    live: {
      finish: (meeting) => live().liveSession.finish(meeting),
      uploaded(meetingId, sessionId) {
        live().liveMeetings.uploaded(meetingId, sessionId);
        live().liveSession.forget(meetingId, sessionId);
      },
      discarded(meetingId) {
        live().liveSession.discard(meetingId);
        live().liveMeetings.discarded(meetingId);
      },
    },
    notes: () => live().sessionNotes,
    count: surroundings.analytics.capture,
    tickStep: () => surroundings.learn.tick('meeting', surroundings.generation()),
    expectNotes(sessionId, meeting) {
      const { notesReady, notificationPermission } = attention();
      notesReady.expect(sessionId, meeting);
      void notesReady.check();
      notificationPermission.ask();
    },
    monotonic: () => performance.now(),
    log: (line, failure) => console.info(line, failure),
  });
}

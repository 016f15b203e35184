/**
 * The user's messages to agents, and what the user does about their turns. A message is a write of the account's
 * outbox before anything else, so it survives a restart, and stays one until the conversation's log shows it. Pages
 * don't ask here how it stands: the library draws kept messages into their conversation.
 */
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import type { Outbox } from '../../account/stores/outbox.ts';
import { goesAgain, pendingWrites } from '../../account/stores/outbox-writes.ts';
import { uuidv7 } from '../../base/identifiers.ts';
import { type Now, type Schedule, schedule as systemSchedule } from '../../base/schedule.ts';
import type { Trace } from '../../base/trace.ts';
import type { KeptFile } from '../../conversation/message-list/kept-writes.ts';
import type { AgentSendFile } from '../../files/send-file.ts';
import type { Library } from '../../library/library.ts';
import type { LibraryChange } from '../../library/library-change.ts';
import { type ComputerActions, createComputerActions } from '../actions/computer-actions.ts';
import { createTurnActions, type TurnActions } from '../actions/turn-actions.ts';
import { logFailure } from '../agents-error.ts';
import type { AgentsComputer } from '../computer/agents-status.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import { createAttachmentUploads } from './attachment-uploads.ts';
import { createDelivery, type NotedSignIn } from './delivery.ts';
import { type HeldFilesDeps, holdFiles, keptFileOf, leftCopies } from './held-files.ts';
import { createLocalThumbnails, type Thumbnail } from './local-thumbnails.ts';
import { createMessageWriter, type MessageWriter, notSent } from './message-writer.ts';
import { postingAgain } from './posting-again.ts';
import { createResend, type Resend } from './resend.ts';

export interface AgentSendsDeps extends Pick<HeldFilesDeps, 'files' | 'keptFiles'> {
  api: QuarroApi;
  outbox: () => Promise<LocalStore>;
  everyWrite: Outbox['everyWrite'];
  generation: () => number;
  library: Pick<Library, 'syncChat' | 'getAgentConversation' | 'deletion' | 'agentOptionsSet'>;
  thumbnail: Thumbnail;
  computers: () => readonly Pick<AgentsComputer, 'deviceId' | 'name'>[];
  core: Pick<DesktopCore, 'answerRequest'>;
  shareFolder: () => Promise<boolean>;
  onChange: (change: LibraryChange) => void;
  wording: Pick<DeviceWording, 'onComputer'>;
  now: Now;
  trace: Trace;
  schedule?: Schedule;
  newId?: () => string;
}

export interface AgentSends extends Resend, TurnActions, ComputerActions {
  /** Ends once the message is kept; with `accepted`, once its first post has ended. */
  send: MessageWriter['send'];
  localThumbnail: (attachmentId: string) => string | undefined;
  /** Posts every kept message that goes again by itself, and ends when those posts have. */
  resume: () => Promise<void>;
  /** Takes files as `send` does, for a message that can't be sent yet. */
  keepFiles: (files: readonly AgentSendFile[]) => Promise<KeptFile[]>;
}

export function createAgentSends(given: AgentSendsDeps): AgentSends {
  const { outbox, generation, library, onChange, now, newId = () => uuidv7(now()) } = given;
  const thumbnails = createLocalThumbnails(given.thumbnail);
  let removeLeftCopies: ReturnType<typeof leftCopies> | undefined = leftCopies(given.keptFiles);
  const deps = { ...given, newId, thumbnails, noteSignIn, hold, refresh, changed };
  const deliver = createDelivery({ ...deps, putUp: createAttachmentUploads(deps) });
  const openOutbox = () => noteSignIn().openOutbox();
  const post = postingAgain(deliver, openOutbox, given.schedule ?? systemSchedule);
  const { send, save } = createMessageWriter({ ...deps, post });

  function noteSignIn(): NotedSignIn {
    const noted = generation();
    return { openOutbox: async () => ({ store: await outbox(), isCurrent: () => generation() === noted }) };
  }

  function hold(files: readonly AgentSendFile[]) {
    return holdFiles(files, { ...given, thumbnails, newId }).catch((failure) =>
      Promise.reject(notSent(failure)),
    );
  }

  async function refresh(sessionId: string): Promise<boolean> {
    try {
      await library.syncChat(sessionId, true);
      return true;
    } catch (failure) {
      console.error('[agents] sync failed:', describeError(failure));
      return false;
    }
  }

  function changed(sessionId: string): void {
    onChange({ kind: 'events', sessionId });
  }

  return {
    send,
    ...createResend({ ...deps, post, save }),
    ...createTurnActions(deps),
    ...createComputerActions(deps),
    localThumbnail: thumbnails.get,
    async resume() {
      const opened = await openOutbox();
      removeLeftCopies?.(given.everyWrite).catch((failure) => logFailure('remove left copies', failure));
      removeLeftCopies = undefined;
      const waiting = pendingWrites(opened.store, 'agent').filter(goesAgain);
      await Promise.all(waiting.map((kept) => post(opened, kept)));
    },
    keepFiles: async (files) => (await hold(files)).map(keptFileOf),
  };
}

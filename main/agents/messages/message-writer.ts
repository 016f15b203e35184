/** Makes a message a write of the outbox, and has it posted. What is stored is not lost any more. */
import { t } from '../../../catalogs/app-language.ts';
import { goesAgain, keepWrite, markWrite } from '../../account/stores/outbox-writes.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Now } from '../../base/schedule.ts';
import { present, unlessEmpty } from '../../base/values/stored-values.ts';
import { MessageCompositionSchema } from '../../conversation/contract/composition-schema.ts';
import type { MessageComposition } from '../../conversation/message/composition.ts';
import {
  type AgentSend,
  type AgentSendBody,
  type KeptAttachment,
  type KeptFile,
  sendKey,
} from '../../conversation/message-list/kept-writes.ts';
import type { AgentSendFile } from '../../files/send-file.ts';
import { AgentsError } from '../agents-error.ts';
import type { AgentSendOptions, AgentSendOutcome } from './agent-send.ts';
import type { NotedSignIn, OpenedOutbox, Post, Posted } from './delivery.ts';
import { keptFileOf } from './held-files.ts';
import { failureOfSend, heldSend, sendsTo, withAttachments } from './kept-send.ts';

export interface MessageWriterDeps {
  noteSignIn: () => NotedSignIn;
  hold: (files: readonly AgentSendFile[]) => Promise<KeptAttachment[]>;
  post: Post;
  changed: (sessionId: string) => void;
  newId: () => string;
  now: Now;
}

export interface SendOptions extends AgentSendOptions {
  /** Marks the first message of a new conversation. */
  thread?: string;
}

export interface Saved {
  outbox: OpenedOutbox;
  send: AgentSend;
  posting: Promise<Posted>;
}

export interface MessageWriter {
  send: (sessionId: string, text: string, options?: SendOptions) => Promise<AgentSendOutcome>;
  save: (outbox: OpenedOutbox, message: AgentSendBody) => Saved;
}

/** The back end won't have this message, and the outbox has it no more. */
export class RefusedMessage extends AgentsError {
  /** Its files as they can be sent again: the copy of a pasted one is gone once that went up. */
  readonly files: KeptFile[];

  constructor(files: KeptFile[], cause: unknown) {
    super(t('errors.agent-send-failed'), { refused: true, cause });
    this.files = files;
  }
}

export function notSent(cause?: unknown): AgentsError {
  return cause instanceof AgentsError ? cause : new AgentsError(t('errors.agent-send-failed'), { cause });
}

export function createMessageWriter({
  noteSignIn,
  hold,
  post,
  changed,
  newId,
  now,
}: MessageWriterDeps): MessageWriter {
  /** A message whose files take long must still be stored before the next one of its conversation. */
  const writing = new Map<string, ReturnType<typeof oneAtATime>>();

  async function send(sessionId: string, text: string, options: SendOptions = {}): Promise<AgentSendOutcome> {
    const { files = [], accepted, ...message } = options;
    const signIn = noteSignIn();
    const inTurn = writing.get(sessionId) ?? oneAtATime();
    writing.set(sessionId, inTurn);

    const saved = await inTurn(async () => {
      const outbox = await signIn.openOutbox();
      if (!outbox.isCurrent()) throw notSent();
      const { clientMessageId } = message;
      const earlier = clientMessageId && heldSend(outbox.store, sendKey(clientMessageId, sessionId));
      if (earlier)
        return save(outbox, { sessionId, text, attachments: earlier.body.attachments, ...message });
      const attachments = await hold(files);
      return save(await signIn.openOutbox(), { sessionId, text, attachments, ...message });
    });
    return accepted ? acceptance(saved) : undefined;
  }

  function save(outbox: OpenedOutbox, message: AgentSendBody): Saved {
    const { sessionId, clientMessageId = newId(), attachments = [], sources = [] } = message;
    const composition = message.composition && withAttachments(message.composition, attachments);
    if (!outbox.isCurrent() || (composition && !staysValid(composition, attachments))) throw notSent();

    const key = sendKey(clientMessageId, sessionId);
    const isOtherAhead = sendsTo(outbox.store, sessionId).some(
      (other) => other.key !== key && !other.body.interject && goesAgain(other),
    );
    const body = present<AgentSendBody>({
      ...message,
      clientMessageId,
      text: message.text.trim(),
      attachments: unlessEmpty(attachments),
      interject: isOtherAhead ? undefined : message.interject,
      sources: unlessEmpty(sources),
      composition,
    });
    const send = keep(outbox, { kind: 'agent', key, at: new Date(now()).toISOString(), body });
    // Its attempt may have to wait for the message before it, and until then it would show nowhere.
    changed(sessionId);
    return { outbox, send, posting: post(outbox, send) };
  }

  async function acceptance({ outbox, send, posting }: Saved): Promise<AgentSendOutcome> {
    const posted = await posting;
    if (posted.taken) return undefined;
    const { sessionId, replyTo, sourceSessionId } = send.body;
    const failed = new AgentsError(t('errors.agent-send-failed'), { cause: posted.error });
    // What a sign-out cut short is kept for that account. Otherwise nothing is left that could still go.
    const isGone = !posted.failure && outbox.isCurrent();
    if (isGone || (!replyTo && !sourceSessionId)) throw failed;

    if (failureOfSend(send, posted.error) === 'refused') {
      const { attachments = [] } = (heldSend(outbox.store, send.key) ?? send).body;
      markWrite(outbox.store, send.key, 'settled');
      for (const id of new Set([sessionId, sourceSessionId ?? sessionId])) changed(id);
      throw new RefusedMessage(attachments.map(keptFileOf), posted.error);
    }
    if (!replyTo) throw failed;
    return { kept: true };
  }

  return { send, save };
}

export function keep({ store }: OpenedOutbox, send: AgentSend): AgentSend {
  try {
    return keepWrite(store, send);
  } catch (failure) {
    throw notSent(failure);
  }
}

/** Whether the back end will still take it once the files that have yet to go up are parts of it. */
function staysValid(composition: MessageComposition, attachments: readonly KeptAttachment[]): boolean {
  const coming = attachments
    .filter(({ from }) => from)
    .map((_, at) => ({ id: `att_${String(at).padStart(22, '0')}` }));
  return MessageCompositionSchema.safeParse(withAttachments(composition, coming)).success;
}

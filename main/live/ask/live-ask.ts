/**
 * Questions about the meeting, asked from its panel. Each is an ordinary message to the product AI that names the
 * meeting's session, in the chat that is about that meeting already; the answer streams back to the panel's card.
 */
import { t } from '../../../catalogs/app-language.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Now } from '../../base/schedule.ts';
import { present } from '../../base/values/stored-values.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { ChatError } from '../../chat/chat-error.ts';
import type { ChatTurnUpdate } from '../../chat/chat-turn.ts';
import type { ItemReference } from '../../conversation/message/item-reference.ts';
import { askMessage, nameReferences } from '../../conversation/message/reference-tokens.ts';
import { topicFor } from '../../conversation/threads/item-topics.ts';
import type { AttachedFiles, DeviceFile } from '../../files/send-file.ts';
import { UploadRejected } from '../../files/upload-rejected.ts';
import type { CompanionTarget, TopicCompanion } from '../../shell/windows/window-tabs.ts';
import type { LiveMeeting } from '../live-meeting.ts';
import { meetingTitle } from '../session/meeting-title.ts';
import type { LiveAskAnswer } from './ask-answer.ts';

export interface LiveAskDeps {
  live: () => LiveMeeting | null;
  chats: () => Promise<Parameters<typeof topicFor>[0]>;
  /** Into a new chat where none is named. */
  send: (sessionId: string | undefined, message: string) => Promise<{ taskId: string; sessionId: string }>;
  attach: (files: DeviceFile[], sessionId: string | undefined) => Promise<AttachedFiles>;
  /** Answers whether the failed turn went again. */
  retry: (taskId: string) => Promise<boolean>;
  /** To the panel. */
  answer: (answer: LiveAskAnswer) => void;
  added: (meetingId: string, requestId: string, ok: boolean) => void;
  /** A message went into this chat. */
  sent: (sessionId: string) => void;
  quoteToNotes: (meetingId: string, text: string, at: string) => boolean;
  titleOf: (reference: ItemReference) => Promise<string>;
  open: (companion: TopicCompanion) => void;
  now: Now;
}

export interface LiveAsk {
  ask: (meetingId: string, requestId: string, question: string, files?: readonly DeviceFile[]) => void;
  /** Told of every turn of the product AI. */
  update: (update: Pick<ChatTurnUpdate, 'taskId' | 'status' | 'text' | 'error'>) => void;
  addToNotes: (meetingId: string, requestId: string) => Promise<void>;
  /** Shows the whole conversation in the main window. */
  open: (meetingId: string) => Promise<void>;
  reset: () => void;
}

type Progress = Pick<LiveAskAnswer, 'text' | 'status' | 'error'>;

interface Ask extends LiveAskAnswer {
  /** Absent while the meeting has no session. */
  about?: CompanionTarget;
  /** Still to be uploaded, and then uploaded: a second try doesn't upload them again. */
  files: DeviceFile[];
  uploaded?: AttachedFiles;
  taskId?: string;
  finishedAt?: string;
}

const THINKING: Progress = { text: '', status: 'thinking', error: undefined };

const run = withoutWaiting('[live] an Ask could not be followed:');

export function createLiveAsk(deps: LiveAskDeps): LiveAsk {
  const asks = new Map<string, Ask>();
  const names = new Map<string, Promise<string>>();
  /** Where the last question went, and about which session. */
  let asked: { about: string; chat: string } | undefined;
  // A second question must find the chat that the first made, and no answer may overtake one that waits for a name.
  const sendInTurn = oneAtATime();
  const answerInTurn = oneAtATime();

  const isKept = (ask: Ask) => asks.get(ask.requestId) === ask;

  function meetingOf(meetingId: string): LiveMeeting | undefined {
    const meeting = deps.live();
    if (meeting?.meetingId !== meetingId) return undefined;
    for (const ask of asks.values()) if (ask.meetingId !== meetingId) asks.delete(ask.requestId);
    return meeting;
  }

  function tell(ask: LiveAskAnswer, change: Partial<Progress>): void {
    const { meetingId, requestId, question, text, status, error } = Object.assign(ask, change);
    const named = nameReferences(text, nameOf);
    run(() =>
      answerInTurn(async () =>
        deps.answer(present({ meetingId, requestId, question, text: await named, status, error })),
      ),
    );
  }

  function nameOf(reference: ItemReference): Promise<string> {
    const key = `${reference.kind}:${reference.id}`;
    const name = names.get(key) ?? deps.titleOf(reference).catch(() => t(`source.${reference.kind}`));
    names.set(key, name);
    return name;
  }

  /** What a chat is about is read some time after it was made: the chat of the last question is known before. */
  async function topicOf(about: CompanionTarget): Promise<string | undefined> {
    const chats = await deps.chats();
    const last = asked?.about === about.id ? asked.chat : undefined;
    return topicFor(chats, about) ?? chats.find(({ id }) => id === last)?.id;
  }

  async function send(ask: Ask): Promise<void> {
    const { about } = ask;
    if (!isKept(ask) || !about) return;
    try {
      const topic = await topicOf(about);
      if (isKept(ask) && ask.files.length > 0) {
        ask.uploaded = await deps.attach(ask.files, topic);
        ask.files = [];
      }
      if (!isKept(ask)) return;
      const files = (ask.uploaded?.ids ?? []).map((id) => ({ kind: 'file', id }));
      const message = askMessage([about, ...files], ask.question);
      const { taskId, sessionId } = await deps.send(ask.uploaded?.sessionId ?? topic, message);
      if (!isKept(ask)) return;
      ask.taskId = taskId;
      asked = { about: about.id, chat: sessionId };
      deps.sent(sessionId);
    } catch (failure) {
      const isForPeople = failure instanceof ChatError || failure instanceof UploadRejected;
      const error = isForPeople ? failure.message : t('errors.reply-failed');
      if (isKept(ask)) tell(ask, { status: 'failed', error });
    }
  }

  async function tryAgain(ask: Ask): Promise<void> {
    const { taskId } = ask;
    tell(ask, THINKING);
    if (taskId && (await deps.retry(taskId).catch(() => false))) return;
    if (ask.taskId !== taskId || ask.status !== 'thinking') return;
    ask.taskId = undefined;
    await sendInTurn(() => send(ask));
  }

  return {
    ask(meetingId, requestId, question, files = []) {
      const meeting = meetingOf(meetingId);
      const known = meeting && asks.get(requestId);
      if (known?.about) {
        if (known.status === 'failed') run(() => tryAgain(known));
        return;
      }
      const about = meeting && subjectOf(meeting);
      // The panel hands its files over once: those that came too early are still with the first try.
      const ask: Ask = { meetingId, requestId, question, files: [...files], ...known, ...THINKING, about };
      if (meeting) asks.set(requestId, ask);
      if (!about) return tell(ask, { status: 'failed', error: t('live-meeting.no-transcript') });
      tell(ask, THINKING);
      run(() => sendInTurn(() => send(ask)));
    },
    update(update) {
      const ask = [...asks.values()].find(({ taskId }) => taskId === update.taskId);
      if (!ask || ask.status === 'done') return;
      const { text } = update;
      const status = statusOf(update.status, text);
      const error = status === 'failed' ? (update.error ?? t('errors.reply-failed')) : undefined;
      if (status === ask.status && text === ask.text && error === ask.error) return;
      if (status === 'done') ask.finishedAt = new Date(deps.now()).toISOString();
      tell(ask, { text, status, error });
    },
    async addToNotes(meetingId, requestId) {
      const ask = meetingOf(meetingId) && asks.get(requestId);
      let isWritten = false;
      try {
        if (!ask?.finishedAt) return;
        isWritten = deps.quoteToNotes(meetingId, await nameReferences(ask.text, nameOf), ask.finishedAt);
      } finally {
        deps.added(meetingId, requestId, isWritten);
      }
    },
    async open(meetingId) {
      const meeting = meetingOf(meetingId);
      const about = meeting && subjectOf(meeting);
      if (!about) return;
      const topic = await topicOf(about).catch(() => undefined);
      deps.open({ topic: topic ?? 'new', about });
    },
    reset() {
      for (const ask of asks.values()) {
        if (ask.status === 'done' || ask.status === 'failed') continue;
        tell(ask, { status: 'failed', error: t('errors.signed-out') });
      }
      asks.clear();
      names.clear();
    },
  };
}

function subjectOf({ sessionId, appName, startedAt }: LiveMeeting): CompanionTarget | undefined {
  return sessionId ? { kind: 'session', id: sessionId, title: meetingTitle(appName, startedAt) } : undefined;
}

function statusOf(turn: ChatTurnUpdate['status'], text: string): LiveAskAnswer['status'] {
  if (turn === 'completed') return 'done';
  if (turn === 'failed') return 'failed';
  if (turn === 'aborted') return text ? 'done' : 'failed';
  return text ? 'streaming' : 'thinking';
}

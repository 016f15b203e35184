/** The chat of one account: its applications, its queues, and the answers that are being played. */
import { parsedRecord, type StoredRecord, textOf } from '../../../main/base/values/stored-values.ts';
import { endsTurn } from '../../../main/conversation/events/open-turns.ts';
import type { Asked } from '../back-end/call.ts';
import { changeTask, type StoredChatTask } from '../back-end/chats/chat-queue.ts';
import { taskUpdate, watchChanges } from './change-notices.ts';
import { createDevices, isUp, type Line } from './devices.ts';
import { takeMessage } from './intake.ts';
import { type Performance, perform } from './performance.ts';

/** Where a connection can be cut on the way of a message. */
export type CutPoint = 'before the frame' | 'before the acknowledgement' | 'in the answer';

interface AccountChatDeps {
  /** Works on the account as it is now. */
  visit: <Result>(work: (asked: Asked) => Result) => Result;
  /** Whether the connection is to be cut at this point. */
  cutsAt: (point: CutPoint) => boolean;
  /** Whether the message that arrives is to be refused, whatever it says. */
  refuses: () => boolean;
  onMessage: (frame: StoredRecord) => void;
}

export type AccountChat = ReturnType<typeof createAccountChat>;

export function createAccountChat({ visit, cutsAt, refuses, onMessage }: AccountChatDeps) {
  const devices = createDevices();
  let asked = visit((opened) => opened);
  const look = watchChanges(asked.account, devices);
  /** Both by task. An answer streams to whoever sent its message last. */
  const senders = new Map<string, { clientId: string; requestId: unknown }>();
  const playing = new Map<string, Performance>();
  /** Follow the task updates that are still to be told. */
  const refusals: (() => void)[] = [];

  /** Does something to the account, and tells of all that has changed. */
  function work(change: () => void = () => undefined): void {
    visit((opened) => {
      asked = opened;
      change();
    });
    look();
    for (const refuse of refusals.splice(0)) refuse();
  }

  function receive(clientId: string, line: Line, text: string): void {
    if (!isUp(line)) return;
    const frame = parsedRecord(text);
    if (text === 'ping') devices.send('pong', clientId);
    else if (frame.type === 'ack') devices.acknowledge(clientId, frame.messageId);
    else if (frame.type !== 'chatWithAI') return;
    else if (cutsAt('before the frame')) line.socket.terminate();
    else {
      onMessage(frame);
      if (cutsAt('before the acknowledgement')) line.socket.terminate();
      work(() => take(frame, clientId));
    }
  }

  function take(frame: StoredRecord, clientId: string): void {
    const { requestId } = frame;
    const intake = refuses() ? { refusal: 'invalid_message' } : takeMessage(asked, frame);
    if ('refusal' in intake) refuse(clientId, requestId, intake.refusal);
    else {
      senders.set(intake.task.id, { clientId, requestId });
      if (!intake.isNew) devices.send(taskUpdate(intake.task), clientId);
    }
  }

  function refuse(clientId: string, requestId: unknown, error: string): void {
    devices.send(
      { type: 'error', requestId, code: 'REQUEST_REFUSED', errorCode: error, details: { error } },
      clientId,
    );
  }

  /** The first task of each chat. The work of to-dos and automations goes on by itself. */
  function due(): StoredChatTask[] {
    const open = asked.account.chatTasks.filter(({ status }) => !endsTurn(status));
    return open
      .filter((task) => task === open.find(({ sessionId }) => sessionId === task.sessionId))
      .filter(({ source }) => source !== 'scheduled_task');
  }

  function beat(): void {
    for (const task of asked.account.chatTasks) {
      const isChatGone =
        !endsTurn(task.status) && !asked.account.sessions.some(({ id }) => id === task.sessionId);
      if (isChatGone) changeTask(asked, task, { status: 'aborted' });
      else if (task.isStopped && task.status === 'running') (playing.get(task.id) ?? begin(task)).breakOff();
      else continue;
      playing.delete(task.id);
    }
    for (const task of due()) {
      if (!(playing.get(task.id) ?? begin(task)).beat()) playing.delete(task.id);
    }
  }

  function begin(task: StoredChatTask): Performance {
    const performance = perform(task, {
      asked: () => asked,
      stream(event) {
        const sender = senders.get(task.id);
        if (!sender) return;
        const { clientId, requestId } = sender;
        const line = devices.lineOf(clientId);
        if (event.partial && line && isUp(line) && cutsAt('in the answer')) line.socket.terminate();
        devices.send({ type: 'chatStreamChunk', requestId, data: JSON.stringify(event) }, clientId);
      },
      refuse(code) {
        const sender = senders.get(task.id);
        if (sender) refusals.push(() => refuse(sender.clientId, sender.requestId, code));
      },
    });
    playing.set(task.id, performance);
    return performance;
  }

  return {
    devices,
    tell: () => work(),
    beat: () => work(beat),
    isBusy: () => due().length > 0,
    connect(clientId: string, line: Line): void {
      devices.connect(clientId, line);
      line.socket.on('error', () => line.socket.terminate());
      line.socket.on('message', (message) => receive(clientId, line, message.toString()));
    },
    /** A message of a device that isn't connected here. */
    say: (frame: StoredRecord) => work(() => take(frame, textOf(frame.source) ?? 'phone')),
  };
}

/**
 * Leads each frame to whoever it concerns, and acknowledges it. The back end repeats a frame until then, so the two
 * kinds that must not be lost are acknowledged only after they were acted on; all others are at once.
 */
import type { Now } from '../../base/schedule.ts';
import { present } from '../../base/values/stored-values.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { endsTurn } from '../../conversation/events/open-turns.ts';
import type { LiveEvent } from '../live-event.ts';
import type { TurnNews } from '../replies/turn-news.ts';
import type { SocketListener } from './chat-socket.ts';
import { parseServerFrame } from './server-frames.ts';

interface ReceiveDeps {
  news: TurnNews;
  onLive: (event: LiveEvent) => void;
  generation: () => number;
  newId: () => string;
  now: Now;
}

/** Far more than can be on their way when an acknowledgement is lost. */
const KNOWN_PIECES = 200;

const run = withoutWaiting('[noriva-chat] a frame could not be handled:');

export function createReceive(deps: ReceiveDeps): SocketListener['receive'] {
  const { news: turns, onLive, generation, newId, now } = deps;

  const pieces = new Set<string>();

  /** A piece that comes again would add its words once more. */
  function isRepeated(messageId: string | undefined): boolean {
    if (messageId === undefined) return false;
    if (pieces.has(messageId)) return true;
    pieces.add(messageId);
    const [oldest] = pieces;
    if (pieces.size > KNOWN_PIECES && oldest !== undefined) pieces.delete(oldest);
    return false;
  }

  return (text, connection) =>
    run(async () => {
      if (connection.generation !== generation()) return;
      const frame = parseServerFrame(text, now());
      const { news } = frame;
      let owed = frame.messageId;
      const ack = () => {
        if (owed !== undefined) connection.send({ type: 'ack', requestId: newId(), messageId: owed });
        owed = undefined;
      };

      if (news?.kind === 'dataSync') {
        const { topic, action, resourceId } = news;
        return onLive(present({ type: 'dataSync', topic, action, resourceId, ack }));
      }
      if (news?.kind === 'task' && endsTurn(news.status)) {
        if (await turns.taskUpdate(news)) ack();
        return;
      }
      ack();
      if (news?.kind === 'chunk') {
        if (!isRepeated(frame.messageId)) turns.streamChunk(news.requestId, news.data);
      } else if (news?.kind === 'task') await turns.taskUpdate(news);
      else if (news?.kind === 'refusal') turns.refusal(news);
      else if (news) onLive(news.event);
    });
}

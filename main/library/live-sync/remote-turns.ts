/** Shows the product AI's turns that another device or the ring began. */
import type { ChatEvent } from '../../chat/live-event.ts';
import { endsTurn, type OpenTurns } from '../../conversation/events/open-turns.ts';
import type { Library } from '../library.ts';

export interface RemoteTurnsDeps {
  openTurns: Pick<OpenTurns, 'get' | 'ended' | 'update'>;
  library: Pick<Library, 'syncChat'>;
  changed: (sessionId: string) => void;
}

export function createRemoteTurns({ openTurns, library, changed }: RemoteTurnsDeps) {
  function isShown(sessionId: string, taskId: string): boolean {
    return [openTurns.get(sessionId), ...(openTurns.ended(sessionId) ?? [])].some(
      (turn) => turn?.taskId === taskId,
    );
  }

  return {
    update({ sessionId, taskId, status, message, ring }: ChatEvent): void {
      if (!status || status === 'queued') return;
      const apply = () => {
        openTurns.update({ sessionId, taskId, status, message, ring });
        changed(sessionId);
      };
      // A turn that is on screen stays until its stored words can take its place.
      if (endsTurn(status) && taskId && isShown(sessionId, taskId))
        library.syncChat(sessionId, true).then(apply, apply);
      else apply();
    },
  };
}

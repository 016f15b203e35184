import type { ChangesTarget } from '../conversation/changes/changes-target.ts';
import { ChangesBody } from './changes-body.tsx';
import { useChangedTurn } from './use-changed-turn.ts';

interface ChangesTabProps {
  target: ChangesTarget;
  /** A file was put into the next message. */
  onUsed?: () => void;
}

/** The changes inside a conversation's own frame. */
export function ChangesTab({ target, onUsed }: ChangesTabProps) {
  return (
    <ChangesBody
      key={`${target.sessionId} ${target.taskId}`}
      target={target}
      turn={useChangedTurn(target)}
      onUsed={onUsed}
    />
  );
}

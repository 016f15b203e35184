import { ChainLine } from './chain-line.tsx';
import { useActiveChains } from './use-active-chains.ts';

interface ActiveChainLinesProps {
  roomId: string;
  onError: (text: string | undefined) => void;
}

/** The chains of automatic turns that run in a room, or have paused at their limit. */
export function ActiveChainLines({ roomId, onError }: ActiveChainLinesProps) {
  const { causes, paused, participants, labels, refresh } = useActiveChains(roomId);
  return causes.map((cause) => (
    <ChainLine
      key={cause}
      chain={
        paused.includes(cause)
          ? { cause, state: 'paused', limit: 30 }
          : { cause, state: 'active', participants: participants[cause] }
      }
      sessionId={roomId}
      label={causes.length > 1 ? labels[cause] : undefined}
      onError={onError}
      onAction={refresh}
    />
  ));
}

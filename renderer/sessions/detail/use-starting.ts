import { useState } from 'react';
import { useApi } from '../../kit/api.tsx';

/** Starts the transcription of a recording that waits for it, or failed. */
export function useStarting(sessionId: string): { hasFailed: boolean; start: () => void } {
  const { library } = useApi();
  const [hasFailed, setFailed] = useState(false);
  return {
    hasFailed,
    start() {
      setFailed(false);
      library.transcribeSession(sessionId).catch(() => setFailed(true));
    },
  };
}

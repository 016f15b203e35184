import { useEffect, useMemo, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import type { Exchange } from './finished-agent-turn.ts';

/** What the user might say after an exchange. It has no text until the core has answered with one. */
export interface Suggestion {
  id: string;
  text?: string;
}

const MAX_SOURCE = 4000;

export function tail(text: string): string {
  return text.slice(-MAX_SOURCE);
}

export function useNextMessage(
  kind: 'agent' | 'noriva',
  exchange: Exchange | undefined,
): Suggestion | undefined {
  const { suggestions } = useApi();
  const [kept, setKept] = useState<Suggestion>();
  const id = exchange?.id;
  const lastUserMessage = tail(exchange?.lastUserMessage ?? '');
  const reply = tail(exchange?.reply ?? '');

  useEffect(() => {
    if (id === undefined || !lastUserMessage.trim() || !reply.trim()) return;
    let isCurrent = true;
    suggestions.nextMessage({ kind, turnId: id, lastUserMessage, reply }).then(
      (text) => isCurrent && text && setKept({ id, text }),
      // Nobody asked for a suggestion, so nobody is told that there is none.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [suggestions, kind, id, lastUserMessage, reply]);

  return useMemo(() => {
    if (id === undefined) return undefined;
    return kept?.id === id ? kept : { id };
  }, [id, kept]);
}

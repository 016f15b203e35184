/*
 * Lets a page start connecting an account and follow how that goes. One attempt object holds the
 * state, and its store feeds busy and problem into each render. What it learns of an account goes
 * into the held catalog through applyConnection.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { ConnectorAccount, ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { useApi } from '../../kit/api.tsx';
import { useStore } from '../../kit/data/store.ts';
import { createConnecting } from './connecting.ts';
import { problemWords } from './problem-words.ts';
import type { HeldCatalog } from './use-connector-catalog.ts';

export interface Connect {
  busy?: string;
  problem?: string;
  connect: (entry: ConnectorEntry, account?: ConnectorAccount) => void;
}

/** Leaving the page that it belongs to ends the attempt. */
export function useConnect({ applyConnection, dismissProblem }: HeldCatalog): Connect {
  const api = useApi();
  const apply = useEffectEvent(applyConnection);
  // The state initializer keeps the same object across renders. Its callback goes through an
  // effect event, so a late answer reaches the newest applyConnection.
  const [connecting] = useState(() =>
    createConnecting(api, (slug, accountId, connection) => apply(slug, accountId, connection)),
  );
  const leave = useEffectEvent(() => {
    connecting.leave();
    dismissProblem();
  });
  // With an empty list a rerender doesn't end the attempt.
  useEffect(() => () => leave(), []);
  const { busy, problem } = useStore(connecting.state);
  return {
    busy,
    problem: problem && problemWords(problem),
    connect(entry, account) {
      dismissProblem();
      void connecting.connect(entry, account);
    },
  };
}

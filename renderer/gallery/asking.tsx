/*
 * Shows the split button for asking in two settings: with agents and threads to choose from, and
 * for a to-do whose chat is working, needs the user or has just a provider. In the first,
 * callbacks write into one output that tells what was picked; in the second they do nothing. Both
 * draw against a bridge without answers of its own.
 */
import { useState } from 'react';
import { AskNorivaSplitButton } from '../composer/ask/ask-noriva-split-button.tsx';
import { MAC_AWAY } from '../composer/recipients/agent-choices.ts';
import { ApiProvider } from '../kit/api.tsx';
import type { RecentThread } from '../kit/threads/recent-threads.ts';
import type { AgentChoice } from '../kit/threads/recipients.ts';
import { t } from '../kit/translator.ts';
import styles from './asking.module.css';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

const nothing = () => {};
const api = bridgeWith({});

/**
 * One agent is plain and the other carries a queued value, so the menu has both forms to draw.
 */
const CHOICES: AgentChoice[] = [{ provider: 'claude' }, { provider: 'codex', queued: MAC_AWAY }];
const THREADS: RecentThread[] = [
  { sessionId: 'one', provider: 'claude', title: words.longTitle, meta: t('chat.mention-needs') },
  { sessionId: 'two', provider: 'noriva', title: words.title, meta: t('chat.mention-working') },
];

/** The first remembers whom the menu picked; the second hands every pick on. */
function Asking() {
  // The three buttons below share these handlers, so the output tells which callback ran last, not
  // which button it came from.
  const [asked, setAsked] = useState('');
  const offer = {
    choices: CHOICES,
    // Handed over as a function, so the button asks for the threads when it wants them; the same
    // array comes back each time.
    threads: () => THREADS,
    onAsk: () => setAsked('noriva'),
    onPick: setAsked,
    onWrite: () => setAsked('write'),
  };
  return (
    <ApiProvider api={api}>
      <div className={styles.row}>
        <output>{asked}</output>
        <AskNorivaSplitButton {...offer} />
        <AskNorivaSplitButton
          {...offer}
          rememberChoice={false}
          onSendTo={({ kind }) => setAsked(`send to ${kind}`)}
        />
        <AskNorivaSplitButton
          {...offer}
          rememberChoice={false}
          disabledReason={t('sessions.no-transcript')}
        />
      </div>
    </ApiProvider>
  );
}

function HandedOver() {
  // With as const, provider keeps the literal type 'claude' instead of widening to string.
  const working = {
    sessionId: 'one',
    provider: 'claude',
    status: t('chat.mention-working'),
    working: true,
  } as const;
  // Needs the user and is unverified at once; its button alone is also given onRunAgain.
  const needing = { sessionId: 'two', provider: 'codex', needsYou: true, unverified: true } as const;
  return (
    <ApiProvider api={api}>
      <div className={styles.row}>
        <AskNorivaSplitButton onAsk={nothing} chat={working} />
        <AskNorivaSplitButton onAsk={nothing} chat={needing} onRunAgain={nothing} />
        <AskNorivaSplitButton onAsk={nothing} chat={{ provider: 'noriva' }} />
      </div>
    </ApiProvider>
  );
}

export const specimens: Specimens = {
  'Ask, or choose who does it': Asking,
  'A to-do that was handed over': HandedOver,
};

/*
 * Shows the chat composer and the agent composer at work against a made-up bridge, with what was
 * sent written below them. The draft key ties the parts together: attachments and text are filed
 * under it, so a composer that is mounted again or moved to another key can find its draft.
 * Sending is imitated by short waits and by a failure that waits for the window to go offline.
 */
import { useState } from 'react';
import { GROUP_CHAT } from '../../main/account/feature-flags.ts';
import { AgentComposer, type AgentDraft } from '../agents/composer/agent-composer.tsx';
import { useAttach } from '../composer/attachments/use-attach.ts';
import { ChatComposer, type ChatComposerProps } from '../composer/chat-composer/chat-composer.tsx';
import { moveWholeDraft } from '../composer/draft/move-whole-draft.ts';
import { TypedWords } from '../composer/looks/typed-words.tsx';
import { ApiProvider } from '../kit/api.tsx';
import { SegmentedControl } from '../kit/controls/segmented-control.tsx';
import type { AskItem } from '../kit/detail-head/ask-pane.ts';
import { CLOSED } from '../kit/status/experiments.ts';
import { t } from '../kit/translator.ts';
import styles from './composer.module.css';
import { bridgeWith, wholeList } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

/**
 * Whatever is attached, the answer is file f0 in session s0. The experiments start from CLOSED
 * with the group chat flag turned on, and the library holds s0 and s1.
 */
const api = bridgeWith({
  'files.attach': () => ({ ids: ['f0'], sessionId: 's0' }),
  'experiments.get': () => ({ ...CLOSED, flags: { [GROUP_CHAT]: true } }),
  'library.recordingChanges': () =>
    wholeList([words.title, words.longTitle].map((title, at) => ({ id: `s${at}`, title }))),
});

/** What it sends stands below it. */
function Composer({ draftKey, ...props }: Partial<ChatComposerProps> & { draftKey: string }) {
  // Stays empty where a specimen brings its own onSend: the props are spread last and replace
  // setSent.
  const [sent, setSent] = useState('');
  return (
    <div className={styles.column}>
      <ChatComposer
        draftKey={draftKey}
        label={t('chat.message-noriva')}
        placeholder={t('agent.message-to', { agent: 'Noriva' })}
        attach={useAttach(draftKey, 'noriva')}
        onSend={setSent}
        {...props}
      />
      <output>
        <TypedWords text={sent} />
      </output>
    </div>
  );
}

/**
 * Used both as the place written from and, spread, as the one thread on offer, so the two share
 * provider and id.
 */
const HERE = { provider: 'claude', id: 'here' } as const;

/** Its messages are a while on their way. A thread that moves to another folder goes on under another id meanwhile. */
function ToAnAgent({ moves = false }) {
  const [sent, setSent] = useState<string[]>([]);
  // Gives 'agent:false' or 'agent:true', which keeps the drafts of the two specimens apart.
  const [draftKey, setDraftKey] = useState(`agent:${moves}`);
  // Follows the state, so files attached after a move are filed under the new key.
  const attach = useAttach(draftKey);
  const send = async ({ words }: AgentDraft) => {
    if (moves) {
      // Each send adds to the key: 'agent:true' becomes 'agent:true:moved', then
      // 'agent:true:moved:moved'.
      const moved = `${draftKey}:moved`;
      // The draft has to be under the new key before the composer is drawn with it. Both steps
      // come ahead of the wait, so the thread moves while its message is still on the way.
      moveWholeDraft(draftKey, moved);
      setDraftKey(moved);
    }
    await new Promise((taken) => setTimeout(taken, 500));
    // Adds to the newest list, since another message may have arrived during the half second; the
    // sent of this render would lose it.
    setSent((before) => [...before, words]);
  };
  return (
    <div className={styles.column}>
      <AgentComposer
        draftKey={draftKey}
        label={t('agent.message-to', { agent: 'Claude' })}
        placeholder={t('agent.message-to', { agent: 'Claude' })}
        attach={attach}
        onSend={send}
        mention={{
          choices: [],
          threads: [{ ...HERE, sessionId: 's0', title: 'Harbour', status: 'idle', related: false, at: 0 }],
          computers: [],
          here: HERE,
          onStart: async () => false,
          // Skips the wait and names the thread before the words, as in 'Harbour: hello'.
          onSendThread: async ({ title }, message) =>
            setSent((before) => [...before, `${title}: ${message}`]),
        }}
      />
      <output>{sent.join(', ')}</output>
    </div>
  );
}

const CHATS = [
  { value: 'first', label: 'First chat' },
  { value: 'second', label: 'Second chat' },
];
const ASKED_ABOUT: AskItem[] = [{ kind: 'session', id: 's0', title: words.title }];

/** What is written in one of them is still there when the other has been looked at. Messages fail once it is offline. */
function TwoChats() {
  // The composer is keyed by the chat, so a switch unmounts it and its own state is lost. What was
  // written must come back from what is kept under the draft key.
  const [chat, setChat] = useState('first');
  const [tries, setTries] = useState(0);
  const fail = async () => {
    // Counted before the wait, so a try shows while its message is still pending.
    setTries((before) => before + 1);
    // Waits for the next offline event; a window that is offline already doesn't end it. Tries
    // that are pending together fail at the same event, and once removes their listeners.
    await new Promise((lost) => window.addEventListener('offline', lost, { once: true }));
    throw new Error('Offline');
  };
  return (
    <div className={styles.column}>
      <SegmentedControl label="Chats" options={CHATS} value={chat} onChange={setChat} />
      <Composer key={chat} draftKey={chat} attachments={ASKED_ABOUT} onSend={fail} />
      <output aria-label="Tries">{tries}</output>
    </div>
  );
}

/**
 * Returns a component, not an element. It is called while the module loads, so each specimen keeps
 * one component; making one during a render would mount the composer anew each time.
 */
const composer = (props: Parameters<typeof Composer>[0]) => () => (
  <ApiProvider api={api}>
    <Composer {...props} />
  </ApiProvider>
);

export const specimens: Specimens = {
  'Asking about items, with one more on offer': composer({
    draftKey: 'asking',
    attachments: [
      { kind: 'session', id: 's0', title: words.title },
      { kind: 'todo', id: 't0', title: words.longTitle },
    ],
    offer: { kind: 'file', id: 'f0', title: words.title },
  }),
  'With a suggestion, while a reply runs': composer({
    draftKey: 'suggested',
    suggestion: { id: 'turn', text: words.sentence },
    // Gives the composer something to call; no reply really runs here.
    onStop() {},
  }),
  Empty: composer({ draftKey: 'empty' }),
  'To an agent': () => (
    <ApiProvider api={api}>
      <ToAnAgent />
    </ApiProvider>
  ),
  'In a thread that moves': () => (
    <ApiProvider api={api}>
      <ToAnAgent moves />
    </ApiProvider>
  ),
  'One of two chats': () => (
    <ApiProvider api={api}>
      <TwoChats />
    </ApiProvider>
  ),
};

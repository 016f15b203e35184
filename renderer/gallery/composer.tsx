import { useState } from 'react';
import { useAttach } from '../composer/attachments/use-attach.ts';
import { ChatComposer, type ChatComposerProps } from '../composer/chat-composer/chat-composer.tsx';
import { TypedWords } from '../composer/looks/typed-words.tsx';
import { ApiProvider } from '../kit/api.tsx';
import { t } from '../kit/translator.ts';
import styles from './composer.module.css';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

const api = bridgeWith({
  'library.listSessions': () => [words.title, words.longTitle].map((title, at) => ({ id: `s${at}`, title })),
});

/** What it sends stands below it. */
function Composer({ draftKey, ...props }: Partial<ChatComposerProps> & { draftKey: string }) {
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
    onStop() {},
  }),
  Empty: composer({ draftKey: 'empty' }),
};

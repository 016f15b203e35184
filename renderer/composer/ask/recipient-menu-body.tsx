/** The items of the menus that ask who is to get something. */
import type { ReactNode } from 'react';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { agentProductName, fullName } from '../../kit/threads/agent-names.ts';
import type { AgentChoice, RecipientMenuProps, RecipientPick } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';
import styles from './recipient-menu-body.module.css';

export function RecipientMenuBody({
  choices,
  threads,
  allowWriteFirst,
  close,
  onSelect,
}: RecipientMenuProps) {
  const select = (pick: RecipientPick) => () => {
    close();
    onSelect(pick);
  };
  return (
    <>
      <Item
        mark={<AgentMark provider="noriva" size="xs" />}
        name={t('ask.noriva')}
        note={t('ask.default')}
        onClick={select({ kind: 'noriva' })}
      />
      {choices.length > 0 && <hr />}
      <AgentChoiceItems
        choices={choices}
        close={close}
        onPick={(provider) => onSelect({ kind: 'agent', provider })}
      />
      {threads.length > 0 && (
        <>
          <hr />
          <div className={styles.head} role="presentation">
            {t('ask.recent-threads')}
          </div>
        </>
      )}
      {threads.map((thread) => (
        <Item
          key={thread.sessionId}
          mark={<AgentMark provider={thread.provider} size="xs" />}
          name={thread.provider === 'noriva' ? thread.title : fullName(thread.provider, thread.title)}
          note={thread.meta}
          onClick={select({ kind: 'thread', thread })}
        />
      ))}
      {allowWriteFirst && (
        <>
          <hr />
          <Item
            mark={<Icon name="pen" />}
            name={t('ask.add-note-first')}
            onClick={select({ kind: 'write' })}
          />
        </>
      )}
    </>
  );
}

interface AgentChoiceItemsProps {
  choices: readonly AgentChoice[];
  close: () => void;
  onPick: (provider: ConversationProvider) => void;
}

export function AgentChoiceItems({ choices, close, onPick }: AgentChoiceItemsProps) {
  return choices.map(({ provider, queued, usage }) => (
    <Item
      key={provider}
      mark={<AgentMark provider={provider} size="xs" />}
      name={agentProductName(provider)}
      line={queued ?? usage}
      queued={queued !== undefined}
      onClick={() => {
        close();
        onPick(provider);
      }}
    />
  ));
}

interface ItemProps {
  mark: ReactNode;
  name: string;
  /** Under the name. */
  line?: string;
  /** At the end. */
  note?: string;
  queued?: boolean;
  onClick: () => void;
}

function Item({ mark, name, line, note, queued, onClick }: ItemProps) {
  return (
    <button
      type="button"
      role="menuitem"
      className={styles.item}
      data-queued={queued || undefined}
      onClick={onClick}
    >
      {mark}
      <span className={styles.words}>
        <span title={name}>{name}</span> {line && <small>{line}</small>}
      </span>{' '}
      {note && <small>{note}</small>}
    </button>
  );
}

/** The threads without their tree: the product AI's under one heading, the agents' under another. */
import { memo, use, useRef } from 'react';
import { Dot } from '../../kit/feedback/dot.tsx';
import { onAny } from '../../kit/formats/device-wording.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import type { ComputerPresence } from '../../kit/threads/conversation-rows.ts';
import { t } from '../../kit/translator.ts';
import { ErrorLine } from '../blocks/error-line.tsx';
import { Fold } from '../blocks/fold.tsx';
import { SectionHeader, SubHeader } from '../blocks/headers.tsx';
import { Row } from '../blocks/row.tsx';
import { ComputersContext, GroupSignal } from '../blocks/signal.tsx';
import { useInputs } from '../inputs.ts';
import { NewConversationMenu, NewConversationRow, NewTopicMenu } from '../menus/new-thread-menus.tsx';
import { MainChatRow } from '../rows/main-chat-row.tsx';
import { ThreadRow, useRowSurroundings } from '../rows/thread-row.tsx';
import { foldedTopics, recentAndOpen, SHOWN } from '../threads/list-cuts.ts';
import { isTopic } from '../threads/use-pick.ts';
import type { ThreadLists } from '../threads/use-thread-lists.ts';
import styles from './flat-lists.module.css';
import { type Expansion, FoldingList } from './folding-list.tsx';

interface FlatListsProps {
  lists: ThreadLists;
  folded: readonly string[];
  topics: Expansion;
  conversations: Expansion;
  /** Why the last change of threads failed, and the last start or deletion. */
  error?: string;
  agentsError?: string;
  agentsNeedYou: number;
}

export const FlatLists = memo(function FlatLists(props: FlatListsProps) {
  const { lists, folded, topics, error } = props;
  const { commands, picked } = useRowSurroundings();
  const header = useRef<HTMLDivElement>(null);
  const isOpen = !folded.includes('noriva');
  const main = lists.entries.findLast((entry) => entry.main);
  const all = lists.entries.filter(isTopic);
  return (
    <>
      <SectionHeader
        ref={header}
        title="Noriva AI"
        open={isOpen}
        menu={<NewTopicMenu />}
        onFold={() => commands.fold('noriva')}
      />
      <Fold open={isOpen}>
        {main ? <ThreadRow entry={main} place="list" /> : <MainChatRow dimmed={picked.size > 0} />}
        <FoldingList
          {...topics}
          all={all}
          few={foldedTopics(all, lists.shown.openTopic)}
          label={t('sidebar.all-topics')}
          moreLabel={t('sidebar.all-topics-more')}
          header={header}
        />
        <NewTopicRow />
        <ErrorLine text={error} />
        <AgentsList {...props} />
      </Fold>
    </>
  );
});

function NewTopicRow() {
  const { section, topic, onOpenTopic } = useInputs();
  const { picked } = useRowSurroundings();
  const isCurrent = section === 'noriva' && topic === 'new';
  return (
    <Row
      mark={<Icon name="plus" />}
      label={t('sidebar.new-topic')}
      lit={isCurrent && picked.size === 0}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={() => onOpenTopic('new')}
    />
  );
}

function AgentsList({ lists, folded, conversations, agentsError, agentsNeedYou }: FlatListsProps) {
  const { commands, current } = useRowSurroundings();
  const computers = use(ComputersContext);
  const header = useRef<HTMLDivElement>(null);
  const isOpen = !folded.includes('agents');
  const all = lists.entries.filter(({ kind }) => kind === 'agent');
  const few = recentAndOpen(all, SHOWN, ({ id }) => current.includes(id));
  const presence = presenceText(computers);
  return (
    <>
      <SubHeader
        ref={header}
        title={
          computers.length > 1
            ? onAny(t('sidebar.agents-macs', { count: computers.length }))
            : t('sidebar.agents')
        }
        foldTitle={t('sidebar.agents')}
        open={isOpen}
        menu={<NewConversationMenu />}
        signal={<GroupSignal entries={all} needing={agentsNeedYou} />}
        onFold={() => commands.fold('agents')}
      >
        <span className={styles.presence} role="img" aria-label={presence} title={presence}>
          <Dot tone={computers.some(({ online }) => online) ? 'success' : 'idle'} />
        </span>
      </SubHeader>
      <ErrorLine text={agentsError} />
      <Fold open={isOpen}>
        {all.length === 0 ? (
          <NewConversationRow />
        ) : (
          <FoldingList
            {...conversations}
            all={all}
            few={few}
            label={t('sidebar.all-conversations')}
            moreLabel={t('sidebar.all-conversations-more')}
            signal={<GroupSignal entries={all.filter((entry) => !few.includes(entry))} />}
            header={header}
          />
        )}
      </Fold>
    </>
  );
}

function presenceText(computers: readonly ComputerPresence[]): string {
  const [only, second] = computers;
  if (only && !second)
    return t(only.online ? 'sidebar.presence.online' : 'sidebar.presence.offline', { name: only.name });
  const online = computers.filter((computer) => computer.online).length;
  return onAny(t('sidebar.presence.many', { online, total: computers.length }));
}

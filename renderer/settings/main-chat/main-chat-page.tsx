/*
 * Shows who is being talked to as a ladder of two rungs: the active conversation, and below it the
 * main chat with its picker. Everything is drawn from useThreads and the active thread, and
 * activeOf brings the two together. Its result alone decides which rung is lit, so it is one or
 * the other. Choosing is left to AgentPicker and to the MainChatPicker placed inside it.
 */
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import { ToChip } from '../../conversation/cards/to-chip.tsx';
import { MainChatNoticeLine } from '../../conversation/main-chat/main-chat-notice-line.tsx';
import { computerName } from '../../kit/threads/computer-name.ts';
import { useThreads } from '../../kit/threads/use-threads.ts';
import { t } from '../../kit/translator.ts';
import { Note, Section } from '../rows/section.tsx';
import { AgentPicker } from './agent-picker.tsx';
import styles from './main-chat.module.css';
import { MainChatPicker } from './main-chat-picker.tsx';
import { activeOf, useActiveThread } from './use-active-thread.ts';

interface MainChatPageProps {
  agents: AgentsView;
  onOpenAgents: () => void;
}

/**
 * One array for all renders. A fresh [] as the default would look like a change to whatever
 * compares the lists by identity.
 */
const NONE: readonly never[] = [];

/** Who the user's ring talks to: whoever they are just talking with, and otherwise the main chat. */
export function MainChatPage({ agents, onOpenAgents }: MainChatPageProps) {
  // Until the threads are there, both lists are empty and there is no main chat; the page is drawn
  // all the same.
  const { chats = NONE, conversations = NONE, mainChat } = useThreads();
  const active = activeOf(useActiveThread(), mainChat?.sessionId, chats, conversations);
  // Looked up only for its device. Without a row or a device, no computer is passed, and the
  // picker's line shows just the title.
  const mainRow = conversations.find(({ sessionId }) => sessionId === mainChat?.sessionId);
  // Made once and placed in whichever rung is lit: behind the chip of the active conversation, or
  // else beside the main chat.
  const now = <span className={styles.now}>{t('main-chat.now')}</span>;
  // On both rungs, '|| undefined' removes data-lit altogether where it doesn't hold, instead of
  // writing it out as "false", which a style that looks for the attribute would still match.
  return (
    <>
      <Note>{t('main-chat.intro')}</Note>
      <Section caption={t('main-chat.talks-to')}>
        <ol className={styles.ladder}>
          <li data-lit={active !== undefined || undefined}>
            <div className={styles.rung}>
              <span>
                <b>{t('main-chat.active')}</b>
                <small>{t('main-chat.active-detail')}</small>
              </span>
              {active ? (
                <>
                  <ToChip {...active} />
                  {now}
                </>
              ) : (
                <span className={styles.none}>{t('main-chat.none-now')}</span>
              )}
            </div>
          </li>
          <li className={styles.otherwise}>{t('main-chat.otherwise')}</li>
          <li data-lit={!active || undefined}>
            <div className={styles.rung}>
              <span>
                <b>{t('sidebar.main-chat')}</b>
                <small>{t('main-chat.picker-hint')}</small>
              </span>
              {!active && now}
            </div>
            <AgentPicker
              agents={agents}
              main={mainChat}
              conversations={conversations}
              computer={mainRow?.deviceId && computerName(agents, mainRow.deviceId)}
              onOpenAgents={onOpenAgents}
              other={
                <MainChatPicker agents={agents} main={mainChat} chats={chats} conversations={conversations} />
              }
            />
          </li>
        </ol>
      </Section>
      <MainChatNoticeLine />
    </>
  );
}

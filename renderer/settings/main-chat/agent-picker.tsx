/*
 * Offers the agents for the main chat as radio buttons, with a line below on the chat as it is
 * now. The rows come from agentChoices, and a press goes to the picking object, whose state
 * returns through the store. A pick on show there goes before the main chat's own provider, so the
 * mark can move before the main chat does. The same state holds the undo offered in the line.
 */
import { type ReactNode, useEffect, useState } from 'react';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { useStore } from '../../kit/data/store.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import type { MainChat } from '../../kit/threads/main-chat.ts';
import { t } from '../../kit/translator.ts';
import { type AgentChoice, agentChoices } from './agent-choices.ts';
import styles from './main-chat.module.css';
import { createPicking, shownPick } from './picking.ts';

interface AgentPickerProps {
  agents: AgentsView;
  main: MainChat | undefined;
  conversations: readonly AgentConversationRow[];
  /** The one on which the main chat's agent runs. */
  computer?: string;
  /**
   * Used by the button to connect, and also by an agent that is pressed before it is ready.
   */
  onOpenAgents: () => void;
  /** Stands below. */
  other: ReactNode;
}

/** Who the main chat is with. */
export function AgentPicker(props: AgentPickerProps) {
  const { agents, main, conversations, computer, onOpenAgents, other } = props;
  const api = useApi();
  // Made once per mounted picker. A new one on each render would lose a pick under way and its
  // undo.
  const [picking] = useState(() => createPicking(api));
  const state = useStore(picking.state);
  // Runs again whenever another session becomes the main chat. What follow returns goes to React
  // as the cleanup, so it has to be a function or nothing.
  useEffect(() => picking.follow(main?.sessionId), [picking, main?.sessionId]);
  const hasTovra = useExperiments().tovra === 'connected';
  const selected = shownPick(state, main?.sessionId)?.provider ?? main?.provider;

  function choose(choice: AgentChoice) {
    // Checked before the selection, so the main chat's own agent, when paused, still leads to the
    // agents. A ready one that is already selected does nothing.
    if (!choice.ready) onOpenAgents();
    else if (choice.provider !== selected) void picking.pick(choice, main?.sessionId);
  }

  // An undo counts only while the session it was made for is the main chat; once another takes
  // over, it is no longer offered.
  const undo = state.undo?.ifMainChat === main?.sessionId ? state.undo : undefined;
  return (
    <>
      <div className={styles.choices} role="radiogroup" aria-label={t('main-chat.picker-label')}>
        {agentChoices(agents, conversations, hasTovra, main).map((choice) => {
          // The provider also serves as the key, which holds because agentChoices lists each one
          // once.
          const { provider, name, ready, reason } = choice;
          return (
            // biome-ignore lint/a11y/useSemanticElements: one that isn't ready leads elsewhere when it is pressed
            <button
              key={provider}
              type="button"
              role="radio"
              aria-checked={provider === selected}
              data-dim={!ready || undefined}
              onClick={() => choose(choice)}
            >
              <AgentMark provider={provider} size="sm" />
              <b>{name}</b>
              {reason && <small>{reason}</small>}
              {provider === selected && <Icon name="check" />}
            </button>
          );
        })}
        <button type="button" onClick={onOpenAgents}>
          <Icon name="plus" />
          {t('main-chat.connect')}
        </button>
      </div>
      {main && (
        <p className={styles.line}>
          {t('main-chat.main-is', { title: undo ? undo.label : withComputer(main.title, computer) })}
          {undo && (
            <>
              {' · '}
              <Button kind="link" size="small" onClick={picking.undo}>
                {t('main-chat.undo')}
              </Button>
            </>
          )}
        </p>
      )}
      <div className={styles.other}>{other}</div>
    </>
  );
}

/**
 * Without a computer, the title stands alone.
 */
function withComputer(title: string, computer: string | undefined): string {
  return computer ? t('main-chat.waits', { title, computer }) : title;
}

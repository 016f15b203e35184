/*
 * Lists what an agent can use, in sections for the product's own tools, servers, skills and
 * commands. It has two pages, the sections and the full list of commands, and keeps only which of
 * them is shown. Switches pass through the rows to `owner.onSwitch`, and the changed list comes
 * back in as `tools`.
 */
import { type ReactNode, useState } from 'react';
import type { ConversationTools } from '../../../main/agents/messages/agent-tools.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { CommandRow, OwnToolsRow, Reason, ServerRow, SkillRow, type ToolsOwner } from './tool-rows.tsx';
import { hasToggle, panelCommands } from './tool-rules.ts';
import styles from './tools.module.css';

interface ToolsPanelProps {
  tools: ConversationTools;
  owner: ToolsOwner;
  /**
   * Shown on the page of sections only, not above the full list of commands.
   */
  notes: ReactNode;
}

/**
 * Used as a ref, so React calls it with the button on mounting and with `null` on unmounting. It
 * stands outside the component to stay the same function: a new one on each render would take the
 * focus again every time.
 */
const takeFocus = (button: HTMLElement | null) => button?.focus();

export function ToolsPanel({ tools, owner, notes }: ToolsPanelProps) {
  // Undefined until the user first changes page. That keeps the focus off the button for all
  // commands when the panel opens, yet puts it there on the way back, when `page` is `tools`.
  const [page, setPage] = useState<'tools' | 'commands'>();
  const { mcp, skills, skillsToggleable } = tools;
  const { agent } = owner;
  // With 5 commands `shown` holds 3 and the button offers all 5; with 4 both lists are equal and
  // there is no button.
  const { all, shown } = panelCommands(tools, owner.provider);

  // The key makes React build a new element rather than reuse the other page's `div`, so the
  // scroll position isn't carried over.
  if (page === 'commands') {
    return (
      <div key={page} className={styles.panel}>
        <button ref={takeFocus} type="button" className={styles.way} onClick={() => setPage('tools')}>
          <Icon name="chevronLeft" />
          {t('agent.tools.commands')}
        </button>
        {all.map((command) => (
          <CommandRow key={command.name} command={command} />
        ))}
      </div>
    );
  }

  // An empty section always gives a reason, and a list that couldn't be learned is told apart from
  // one that is truly empty.
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and may hold nothing else that the keys can reach
    <div className={styles.panel} tabIndex={0}>
      {notes}
      <h2>{t('ask.noriva')}</h2>
      <OwnToolsRow own={tools.noriva} agent={agent} />

      <h2>{t('agent.tools.servers')}</h2>
      {mcp.map((server) => (
        <ServerRow key={server.name} server={server} owner={owner} />
      ))}
      {mcp.length === 0 && (
        <Reason text={t(tools.mcpUnknown ? 'agent.tools.servers-unknown' : 'agent.tools.none', { agent })} />
      )}

      <h2>{t('agent.tools.skills')}</h2>
      {skills.length > 0 && !skillsToggleable && <Reason text={t('agent.tools.skills-managed', { agent })} />}
      {skills.map((skill) => (
        <SkillRow key={skill.name} skill={skill} toggleable={skillsToggleable} owner={owner} />
      ))}
      {skills.length === 0 && (
        <Reason
          text={t(tools.skillsUnknown ? 'agent.tools.skills-unknown' : 'agent.tools.none', { agent })}
        />
      )}

      <h2>{t('agent.tools.commands')}</h2>
      {shown.map((command) => (
        <CommandRow key={command.name} command={command} />
      ))}
      {all.length === 0 && <Reason text={t('agent.tools.no-commands')} />}
      {shown.length < all.length && (
        <button
          ref={page && takeFocus}
          type="button"
          className={styles.way}
          onClick={() => setPage('commands')}
        >
          <span>{t('agent.tools.all-commands', { number: all.length })}</span>
          <Icon name="chevronRight" />
        </button>
      )}

      {hasToggle(tools) && <p className={styles.foot}>{t('agent.tools.applies')}</p>}
    </div>
  );
}

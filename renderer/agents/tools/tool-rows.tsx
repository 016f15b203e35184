/** The rows of the tools panel. */
import type { ReactNode } from 'react';
import type {
  AgentSkill,
  ConversationTools,
  McpServer,
  SlashCommand,
  ToolSwitch,
} from '../../../main/agents/messages/agent-tools.ts';
import { Toggle } from '../../kit/controls/toggle.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { onOrOff, serverLine, serverState } from './tool-rules.ts';
import styles from './tools.module.css';

/** Whose tools they are. */
export interface ToolsOwner {
  /** The agent's name. */
  agent: string;
  provider: string;
  /** Its computer is there, so what is known of connections is true now. */
  live: boolean;
  /**
   * Takes the state that is wanted, not the one that is shown now.
   */
  onSwitch: (kind: ToolSwitch, name: string, enabled: boolean) => void;
}

/**
 * Two different reasons can stand in for the row. Only an explicit `available: false` says that
 * the tools can't be reached; a missing `own` or an empty tool list says that they are
 * unavailable. Otherwise the names share one row, and the word is fixed at on because nothing here
 * switches them.
 */
export function OwnToolsRow({ own, agent }: { own: ConversationTools['noriva']; agent: string }) {
  if (own?.available === false) return <Reason text={t('agent.tools.own-unreachable', { agent })} />;
  if (!own?.tools.length) return <Reason text={t('agent.tools.own-unavailable')} />;
  return (
    <Row name={t('agent.tools.own')} text={own.tools.map(({ name }) => name).join(' · ')}>
      {onOrOff(true)}
    </Row>
  );
}

/**
 * A server that can't be switched here shows its state as a word and never reaches `onSwitch`.
 */
export function ServerRow({ server, owner }: { server: McpServer; owner: ToolsOwner }) {
  const { name, scope, enabled } = server;
  const { agent, live, onSwitch } = owner;
  if (!server.toggleable) {
    return (
      <Row name={name} scope={scope} text={t('agent.tools.managed', { agent })}>
        {serverState(server)}
      </Row>
    );
  }
  // When `live` is false, the spread adds no props, so the row keeps its name, scope and switch
  // but says nothing about a connection that may be out of date. When live, `serverLine` supplies
  // `text` and, for trouble, `warns`.
  return (
    <Row name={name} scope={scope} {...(live && serverLine(server, agent))}>
      <Toggle label={name} checked={enabled} onChange={(on) => onSwitch('mcp', name, on)} />
    </Row>
  );
}

/**
 * Whether a skill has a switch is decided for the whole list and passed in, whereas each server
 * carries its own `toggleable`.
 */
export function SkillRow({
  skill,
  toggleable,
  owner,
}: {
  skill: AgentSkill;
  toggleable: boolean;
  owner: ToolsOwner;
}) {
  const { name, scope, description, enabled } = skill;
  return (
    <Row name={name} scope={scope} text={description}>
      {toggleable ? (
        <Toggle label={name} checked={enabled} onChange={(on) => owner.onSwitch('skill', name, on)} />
      ) : (
        onOrOff(enabled)
      )}
    </Row>
  );
}

/**
 * The slash is added for display only: `panelCommands` compares the bare name with the names of
 * skills.
 */
export function CommandRow({ command }: { command: SlashCommand }) {
  return <Row name={`/${command.name}`} text={command.description} />;
}

interface RowProps {
  name: string;
  scope?: string;
  text?: string;
  warns?: boolean;
  /** Its switch, or its state in a word. */
  children?: ReactNode;
}

/**
 * `warns || undefined` leaves the attribute out altogether. React would write a plain `false` as
 * `data-warns="false"`, which a selector for the attribute's presence would still match.
 */
function Row({ name, scope, text, warns, children }: RowProps) {
  return (
    <div className={styles.row}>
      <div className={styles.words}>
        <Name name={name} folder={scope === 'project'} />
        {text && (
          <span className={styles.about} title={text} data-warns={warns || undefined}>
            {text}
          </span>
        )}
      </div>
      {children}
    </div>
  );
}

/**
 * Only the scope `project` earns the extra words; a row with another scope, or none, looks the
 * same as one without.
 */
function Name({ name, folder }: { name: string; folder: boolean }) {
  return (
    <span className={styles.name}>
      <b title={name}>{name}</b>
      {folder && <small>{t('agent.tools.this-folder')}</small>}
    </span>
  );
}

/** Stands where a section's rows would. */
export function Reason({ text }: { text: string }) {
  return <p className={styles.reason}>{text}</p>;
}

export function ToolsNote({ text, offline = false }: { text: string; offline?: boolean }) {
  return (
    <p className={styles.note} data-offline={offline || undefined}>
      {offline && <Icon name="cloudOff" />}
      {text}
    </p>
  );
}

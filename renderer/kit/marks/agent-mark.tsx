import {
  type ConversationProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import { Icon } from '../icons/icon.tsx';
import styles from './agent-mark.module.css';
import antigravity from './antigravity.svg';

export type MarkedProvider = 'noriva' | ConversationProvider;

interface AgentMarkProps {
  provider: MarkedProvider;
  /** For menus, sidebar rows, a header's chip and cards; without one it stands beside an author's name. */
  size?: 'xs' | 'sm' | 'md' | 'lg';
  /** Without one the mark says nothing to assistive technology: the name stands beside it. */
  label?: string;
}

/** Who wrote something, or does it. */
export function AgentMark({ provider, size, label }: AgentMarkProps) {
  const said = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <span
      className={provider === 'noriva' ? `${styles.mark} ${styles['mono-noriva']}` : styles.mark}
      data-size={size}
      {...said}
    >
      <Picture provider={provider} />
    </span>
  );
}

function Picture({ provider }: { provider: MarkedProvider }) {
  switch (provider) {
    case 'noriva':
      return <Icon name="norivaRing" />;
    case 'claude':
    case 'codex':
    case 'tovra':
      return <Icon name={provider} />;
    case 'acp:antigravity':
      return <img src={antigravity} alt="" draggable={false} />;
    default:
      return <span className={styles.letter}>{[...providerName(provider)][0]}</span>;
  }
}

/** The controls that open the ways to start a thread, in the tree and in the flat lists. */
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { ActionMenu, type ActionMenuItem, AddMenu } from '../blocks/action-menu.tsx';
import { Row } from '../blocks/row.tsx';
import { useInputs } from '../inputs.ts';
import { agentItems, separatedFirst } from './agent-items.tsx';

export function NewThreadMenuRow() {
  const { section, topic } = useInputs();
  const own = {
    ...useNewTopic(),
    icon: <AgentMark provider="noriva" size="xs" />,
    label: t('sidebar.new-agent', { agent: 'Noriva' }),
  };
  const items = [own, ...separatedFirst(useAgentItems(), true)];
  const current = section === 'noriva' && topic === 'new';
  return <MenuRow label={t('sidebar.new-thread')} menu={t('sidebar.new')} items={items} current={current} />;
}

export function NewTopicMenu() {
  const { devices } = useInputs().agents;
  const own = { ...useNewTopic(), note: devices.length > 1 ? t('sidebar.with-noriva') : undefined };
  const items = [own, ...separatedFirst(withoutStates(useAgentItems()), true)];
  return <AddMenu label={t('sidebar.new')} title={t('sidebar.new-title')} items={items} />;
}

export function NewConversationMenu() {
  const title = useExperiments().tovra ? t('sidebar.new-claude-codex-tovra') : t('sidebar.new-claude-codex');
  const items = separatedFirst(withoutStates(useAgentItems()), false);
  return <AddMenu label={t('sidebar.new-conversation')} title={title} items={items} />;
}

export function NewConversationRow() {
  const label = t('sidebar.new-conversation');
  return <MenuRow label={label} menu={label} items={separatedFirst(withoutStates(useAgentItems()), false)} />;
}

interface MenuRowProps {
  label: string;
  /** The menu's name. */
  menu: string;
  items: ActionMenuItem[];
  current?: boolean;
}

function MenuRow({ label, menu, items, current }: MenuRowProps) {
  return (
    <ActionMenu
      label={menu}
      items={items}
      trigger={({ open, toggle }) => (
        <Row
          mark={<Icon name="plus" />}
          label={label}
          lit={open || current}
          aria-haspopup="menu"
          aria-expanded={open}
          onClick={toggle}
        />
      )}
    />
  );
}

function useNewTopic(): ActionMenuItem {
  const { onOpenTopic } = useInputs();
  return {
    icon: <Icon name="chat" />,
    label: t('sidebar.new-topic'),
    key: shortcutLabel('⇧⌘N'),
    run: () => onOpenTopic('new'),
  };
}

function useAgentItems(): ActionMenuItem[] {
  return agentItems(useInputs(), useExperiments().tovra);
}

function withoutStates(items: readonly ActionMenuItem[]): ActionMenuItem[] {
  return items.map(({ state, ...item }) => item);
}

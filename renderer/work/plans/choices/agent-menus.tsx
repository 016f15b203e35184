/** The menus that give a step to another agent. None is drawn where there is no other. */
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import {
  type ConversationAgent,
  isConversationAgent,
  providerName,
} from '../../../../main/conversation/threads/agent-providers.ts';
import { AgentChoiceItems } from '../../../composer/ask/recipient-menu-body.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { changeChoices, handToChoices, type PlacedStep, type ShownStep } from '../rules/step-agents.ts';
import { MenuButton, type MenuButtonProps } from './menu-button.tsx';

interface Picking {
  disabled: boolean;
  onPick: (agent: ConversationAgent) => void;
}

export function ChangeAgent({
  step,
  agents,
  ...picking
}: Picking & { step: ShownStep; agents: AgentsStatus }) {
  const label = t('work.plan.change-label', { step: step.text });
  const choices = changeChoices(step, agents);
  return <AgentMenu {...picking} choices={choices} text={t('work.plan.change')} label={label} name={label} />;
}

/** Hands all the steps that didn't finish to an agent at once. */
export function HandTo({
  steps,
  agents,
  ...picking
}: Picking & { steps: readonly PlacedStep[]; agents: AgentsStatus }) {
  const choices = handToChoices(steps, agents);
  const [first] = choices;
  if (!first || choices.length > 1) {
    const words = t('proposals.progress.hand-to-another');
    return <AgentMenu {...picking} choices={choices} text={words} label={words} />;
  }
  return (
    <Button size="small" disabled={picking.disabled} onClick={() => picking.onPick(first)}>
      {t('proposals.progress.hand-to', { agent: providerName(first) })}
    </Button>
  );
}

interface AgentMenuProps extends Omit<MenuButtonProps, 'children'>, Pick<Picking, 'onPick'> {
  choices: readonly ConversationAgent[];
}

export function AgentMenu({ choices, onPick, ...button }: AgentMenuProps) {
  if (choices.length === 0) return null;
  return (
    <MenuButton {...button}>
      {(close) => (
        <AgentChoiceItems
          choices={choices.map((provider) => ({ provider }))}
          close={close}
          onPick={(provider) => isConversationAgent(provider) && onPick(provider)}
        />
      )}
    </MenuButton>
  );
}

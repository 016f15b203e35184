import type { AgentsStatus } from '../../../main/agents/computer/agents-status.ts';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { AgentPlan } from '../../../main/library/transcript/agent-plan.ts';

/** What every card of a plan is drawn from. */
export interface PlanView {
  card: AgentPlan;
  /** Until it is known the plan can be read, but not answered. */
  plan?: PlanRecord;
  conversations: readonly AgentConversationRow[];
  agents: AgentsStatus;
  /** The anchor of the conversation that is open beside the chat. */
  linked?: string;
  /** Shows a conversation beside the chat, pointing at the element with that id. */
  onOpen: (conversationId: string, anchor: string) => void;
}

export interface UnsentPlanView extends PlanView {
  /** The plan was approved, but not to be asked again couldn't be saved. */
  onUnsaved: () => void;
}

export interface SentPlanView extends PlanView {
  plan: PlanRecord;
}

/** The chat's mode in which the user says in words what to change in a plan. */
export interface PlanModify {
  active: boolean;
  toggle: () => void;
}

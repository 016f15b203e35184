import { oneOf } from '../../../../main/base/values/stored-values.ts';
import { dotted } from '../../../../main/base/values/text.ts';
import {
  type ApprovalCard,
  ASK_APPROVE_OPTION,
  ASK_DECLINE_OPTION,
} from '../../../../main/conversation/cards/ask-cards.ts';
import {
  localize,
  type ReadableAction,
  TEMPLATE_SLOTS,
} from '../../../../main/conversation/cards/readable-action.ts';
import { t } from '../../../kit/translator.ts';

const SLOTS = Object.values(TEMPLATE_SLOTS).flat();
const WARNINGS = ['permanent', 'full_replace', 'affects_all_matches', 'contains_secret'] as const;

/** Through which app, and as whom. */
export function viaOf({ toolkitTitle, toolkitName, toolkit, account }: ReadableAction): string {
  const app = toolkitTitle ? localize(toolkitTitle) : (toolkitName ?? toolkit);
  return dotted(app, account);
}

export function slotLabel(slot: string): string {
  const known = oneOf(SLOTS, slot);
  return known ? t(`proposals.approval.slot.${known}`) : slot;
}

export function warningText(code: string): string {
  const known = oneOf(WARNINGS, code);
  return known ? t(`proposals.approval.warning.${known}`) : code;
}

export function optionLabel(option: string): string {
  if (option === ASK_APPROVE_OPTION) return t('agent.request.approve');
  return option === ASK_DECLINE_OPTION ? t('requests.decline') : option;
}

export function answeredText({ decision }: ApprovalCard): string {
  const given = decision?.selectedOption ? optionLabel(decision.selectedOption) : decision?.answer;
  return dotted(t('proposals.approval.answered'), given);
}

/** What a request offers, what the user must see before allowing it, and what stands in its place afterwards. */
import { entryOf } from '../../../main/base/values/stored-values.ts';
import type {
  AgentRequest,
  OptionAnswer,
  OptionKind,
  QuestionsAnswer,
  RequestOption,
} from '../../../main/conversation/events/agent-request.ts';
import { chosenText } from '../../../main/conversation/steps/reply-step.ts';
import { t } from '../../kit/translator.ts';

/** An answer before it is tied to the payload that was shown. */
export type GivenAnswer = Omit<OptionAnswer, 'payloadHash'> | Omit<QuestionsAnswer, 'payloadHash'>;

const INLINE_COMMAND = 120;

export function optionOf({ options }: AgentRequest, kind: OptionKind): RequestOption | undefined {
  return options.find((option) => option.kind === kind);
}

/** Whether a request asks to be allowed something, and not for a plan's approval or an answer. */
export function asksLeave({ kind }: AgentRequest): boolean {
  return kind === 'permission' || kind === 'scope';
}

/** The options that allow more than this once. */
export function widerOptions({ options }: AgentRequest): RequestOption[] {
  return options.filter(({ kind }) => kind === 'allow_conversation' || kind === 'allow_rule');
}

export function shownWhole(command: string): boolean {
  return command.length <= INLINE_COMMAND && !/[\r\n]/.test(command);
}

/**
 * Whether a row may offer to allow it, with `Decide`: the row shows all of it, and its card would warn of nothing.
 * Anything else is approved only on the card.
 */
export function decidableInRow(request: AgentRequest): boolean {
  const { kind, payload, truncated, outsideSandbox, outsideFolder, hiddenCharacters } = request;
  if (truncated || outsideSandbox || outsideFolder || hiddenCharacters) return false;
  return kind === 'permission' && payload !== undefined && shownWhole(payload);
}

/** The title only repeats the command, or its beginning. */
export function quotesCommand(title: string, command: string): boolean {
  const quoted = /^Run `([^`]+)`$/.exec(title)?.[1];
  return quoted !== undefined && command.includes(quoted.replace(/(?:…|\.\.\.)$/, ''));
}

export function commandFolder(title: string): string | undefined {
  return /^Run a command in ([^/]+)/.exec(title)?.[1];
}

/** What was typed is never repeated, and nothing of a secret question. */
export function answeredTitle(request: AgentRequest, answer: GivenAnswer): string {
  if ('optionId' in answer) return optionTitle(request, answer.optionId);
  const chosen = (request.questions ?? []).flatMap(({ id, secret, options }) =>
    secret
      ? []
      : (entryOf(answer.answers, id) ?? []).filter((given) => options.some(({ label }) => label === given)),
  );
  return chosen.length > 0 ? chosenText(chosen) : t('agent.decided.answered');
}

function optionTitle({ kind, options }: AgentRequest, optionId: string): string {
  const option = options.find(({ id }) => id === optionId);
  switch (option?.kind) {
    case 'allow_once':
      return t(kind === 'plan' ? 'agent.decided.approved' : 'agent.decided.allowed-once');
    case 'allow_conversation':
      return t('agent.decided.allowed-conversation');
    case 'allow_rule':
      return t('agent.decided.allowed-always');
    case 'deny':
      if (kind === 'question') return t('agent.decided.skipped');
      return t(kind === 'plan' ? 'agent.decided.sent-back' : 'agent.decided.denied');
    default:
      return option?.label || t('agent.decided.answered');
  }
}

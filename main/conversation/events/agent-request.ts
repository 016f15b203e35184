import {
  entryOf,
  filledText,
  flagOf,
  mapOf,
  oneOf,
  present,
  readAll,
  recordOf,
  textOf,
  textsOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';

/** Leave to do one thing, answers to questions, approval of a plan, or a wider folder. */
export const REQUEST_KINDS = ['permission', 'question', 'plan', 'scope'] as const;
export type RequestKind = (typeof REQUEST_KINDS)[number];

export const OPTION_KINDS = ['allow_once', 'allow_conversation', 'allow_rule', 'deny', 'choice'] as const;
export type OptionKind = (typeof OPTION_KINDS)[number];

export interface RequestOption {
  id: string;
  label: string;
  kind: OptionKind;
}

export interface RequestQuestion {
  id: string;
  header: string;
  question: string;
  multiSelect: boolean;
  /** The answer is typed into a masked field. */
  secret?: true;
  options: { label: string; description?: string }[];
}

/** What an agent asks of the user before it goes on. */
export interface AgentRequest {
  id: string;
  conversationId: string;
  taskId?: string;
  kind: RequestKind;
  title: string;
  /** The command, the change or the plan. */
  payload?: string;
  /** The payload was cut short: such a request must not be offered for approval. */
  truncated?: true;
  command?: true;
  outsideSandbox?: true;
  outsideFolder?: true;
  hiddenCharacters?: true;
  /** Names this exact payload; an answer repeats it. */
  payloadHash: string;
  options: RequestOption[];
  questions?: RequestQuestion[];
}

export interface OptionAnswer {
  payloadHash: string;
  optionId: string;
  text?: string;
}

export interface QuestionsAnswer {
  payloadHash: string;
  answers: { readonly [questionId: string]: readonly string[] };
}

export type AgentAnswer = OptionAnswer | QuestionsAnswer;

export const OUTCOMES = ['allowed', 'denied', 'answered', 'approved', 'sent_back', 'not_answered'] as const;
export type RequestOutcome = (typeof OUTCOMES)[number];

const REASONS = ['agent', 'turn_end', 'unreachable'] as const;
const SURFACES = ['mac', 'phone', 'voice', 'agent'] as const;
const GRANTS = ['conversation', 'rule'] as const;

/** How a request was settled. */
export interface RequestDecision {
  requestId: string;
  kind: RequestKind;
  outcome: RequestOutcome;
  /** Why it was settled without the user. */
  reason?: (typeof REASONS)[number];
  /** Where the user answered. */
  surface?: (typeof SURFACES)[number];
  answers?: { readonly [questionId: string]: readonly string[] };
  /** The user's words when the request was sent back. */
  note?: string;
  grant?: (typeof GRANTS)[number];
}

export function parseRequest(value: unknown): AgentRequest | undefined {
  const request = recordOf(value);
  const id = filledText(request.id);
  const conversationId = textOf(request.conversationId);
  const kind = oneOf(REQUEST_KINDS, request.kind);
  const title = textOf(request.title);
  const payloadHash = textOf(request.payloadHash);
  if (id === undefined || kind === undefined) return undefined;
  if (conversationId === undefined || title === undefined || payloadHash === undefined) return undefined;
  return present<AgentRequest>({
    id,
    conversationId,
    taskId: textOf(request.taskId),
    kind,
    title,
    payload: filledText(request.payload),
    truncated: flagOf(request.truncated),
    command: flagOf(request.command),
    outsideSandbox: flagOf(request.outsideSandbox),
    outsideFolder: flagOf(request.outsideFolder),
    hiddenCharacters: flagOf(request.hiddenCharacters),
    payloadHash,
    options: readAll(request.options, toOption),
    questions: unlessEmpty(parseQuestions(request.questions)),
  });
}

export function parseQuestions(value: unknown): RequestQuestion[] {
  return readAll(value, toQuestion);
}

export function toOption(value: unknown): RequestOption | undefined {
  const option = recordOf(value);
  const id = textOf(option.id);
  const label = textOf(option.label);
  const kind = oneOf(OPTION_KINDS, option.kind);
  return id === undefined || label === undefined || !kind ? undefined : { id, label, kind };
}

export function toQuestion(value: unknown): RequestQuestion | undefined {
  const question = recordOf(value);
  const id = textOf(question.id);
  if (id === undefined || !Array.isArray(question.options)) return undefined;
  return present<RequestQuestion>({
    id,
    header: textOf(question.header) ?? '',
    question: textOf(question.question) ?? '',
    multiSelect: question.multiSelect === true,
    secret: flagOf(question.secret),
    options: readAll(question.options, toAnswerChoice),
  });
}

function toAnswerChoice(value: unknown): RequestQuestion['options'][number] | undefined {
  const { label, description } = recordOf(value);
  return typeof label === 'string' ? present({ label, description: filledText(description) }) : undefined;
}

/**
 * Whether an answer is one to exactly the request that the user saw. What a question is answered with is
 * free: the user may have typed words of their own.
 */
export function answerFits(request: AgentRequest, answer: AgentAnswer): boolean {
  if (answer.payloadHash !== request.payloadHash) return false;
  if ('optionId' in answer) return request.options.some(({ id }) => id === answer.optionId);
  const { questions = [] } = request;
  if (questions.length === 0 || Object.keys(answer.answers).length !== questions.length) return false;
  return questions.every(({ id, multiSelect }) => {
    const given = entryOf(answer.answers, id)?.length ?? 0;
    return multiSelect ? given >= 1 : given === 1;
  });
}

export function decisionOf(value: unknown): RequestDecision | undefined {
  const decision = recordOf(value);
  const requestId = textOf(decision.requestId);
  const outcome = oneOf(OUTCOMES, decision.outcome);
  if (requestId === undefined || !outcome) return undefined;
  return present<RequestDecision>({
    requestId,
    kind: oneOf(REQUEST_KINDS, decision.kind) ?? 'permission',
    outcome,
    reason: oneOf(REASONS, decision.reason),
    surface: oneOf(SURFACES, decision.surface),
    answers: mapOf(decision.answers, (given) => (Array.isArray(given) ? textsOf(given) : undefined)),
    note: textOf(decision.note),
    grant: oneOf(GRANTS, decision.grant),
  });
}

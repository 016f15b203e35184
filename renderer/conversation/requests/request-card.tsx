/** What an agent asks before it goes on, with all that the user must know to answer it. */
import { useState } from 'react';
import type {
  AgentRequest,
  RequestKind,
  RequestQuestion,
} from '../../../main/conversation/events/agent-request.ts';
import { Card, CardHead } from '../../kit/cards/card.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { atFirstPress } from '../../kit/controls/first-press.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import { t } from '../../kit/translator.ts';
import { InlineCode } from '../turn/status/inline-code.tsx';
import { Decided } from './decide.tsx';
import { PlanBody } from './plan-body.tsx';
import { type ByQuestion, givenTo } from './questions/choices.ts';
import { useChoices } from './questions/question-choice-store.ts';
import { Questions } from './questions/questions.tsx';
import { type ModifyPlan, PermissionActions, PlanActions } from './request-actions.tsx';
import styles from './request-card.module.css';
import { RequestDetail } from './request-detail.tsx';
import { asksLeave, optionOf } from './request-rules.ts';
import { type Asker, type RequestNote, requestHead, requestNotes } from './request-words.ts';
import { type OnAnswer, useAnswering } from './use-answering.ts';

interface RequestCardProps extends Asker {
  request: AgentRequest;
  /** Without it the card can only be read. */
  onAnswer?: OnAnswer;
  modify?: ModifyPlan;
  foldable?: boolean;
}

const MARK: Record<RequestKind, PictureName> = {
  permission: 'terminal',
  scope: 'files',
  plan: 'todos',
  question: 'help',
};

/** A new card for each request: nothing of one, a secret least of all, is left for the next. */
export function RequestCard(props: RequestCardProps) {
  const { id, payloadHash } = props.request;
  return <OneRequest key={`${id}:${payloadHash}`} {...props} />;
}

function OneRequest({ request, onAnswer, modify, foldable = false, ...asker }: RequestCardProps) {
  const { decided, failed, answer } = useAnswering(request, onAnswer);
  const [folded, setFolded] = useState(false);
  const [secrets, setSecrets] = useState<ByQuestion<string>>({});
  if (decided) return <Decided>{decided}</Decided>;

  const { id, kind, payload, questions = [] } = request;
  const choose = (optionId: string) => answer({ optionId });
  const deny = optionOf(request, 'deny');
  const words = requestHead(request, asker);

  return (
    <Card tone="asking" aria-label={words.head}>
      <Head
        {...words}
        request={request}
        secrets={secrets}
        folded={folded}
        onFold={foldable ? setFolded : undefined}
      />
      {!folded && (
        <>
          {kind === 'question' && (
            <Questions
              requestId={id}
              questions={questions}
              secrets={secrets}
              onSecret={(question, value) => setSecrets({ ...secrets, [question]: value })}
              disabled={!onAnswer}
              skip={
                deny && (
                  <Button size="small" disabled={!onAnswer} onClick={atFirstPress(() => choose(deny.id))}>
                    {deny.label}
                  </Button>
                )
              }
              onAnswer={(answers) => answer({ answers })}
            />
          )}
          {payload && kind === 'plan' && <PlanBody plan={payload} />}
          {payload && asksLeave(request) && <RequestDetail detail={payload} diff={asker.noriva} />}
          <Notes notes={requestNotes(request, asker)} />
          {failed && <InlineError>{failed}</InlineError>}
          {onAnswer && kind === 'plan' && <PlanActions request={request} modify={modify} onAnswer={choose} />}
          {onAnswer && asksLeave(request) && <PermissionActions request={request} onAnswer={choose} />}
        </>
      )}
    </Card>
  );
}

interface HeadProps {
  request: AgentRequest;
  head: string;
  line: string;
  secrets: ByQuestion<string>;
  folded: boolean;
  onFold?: (folded: boolean) => void;
}

function Head({
  request: { id, kind, command, questions = [] },
  head,
  line,
  secrets,
  folded,
  onFold,
}: HeadProps) {
  const mark = <Icon name={kind === 'permission' && !command ? 'pen' : MARK[kind]} />;
  const fold = onFold && (
    <span className={styles.fold}>
      <IconButton
        small
        icon="chevronDown"
        label={t(folded ? 'agent.request.unfold' : 'agent.request.fold')}
        expanded={!folded}
        onClick={() => onFold(!folded)}
      />
    </span>
  );
  // For the pointer only: the keys have the button beside it.
  const unfolding = (
    <button type="button" className={styles.folded} tabIndex={-1} onClick={() => onFold?.(false)}>
      {head}{' '}
      {questions.length > 1 && <AnsweredCount requestId={id} questions={questions} secrets={secrets} />}
    </button>
  );
  return (
    <CardHead mark={mark} title={folded ? unfolding : head} aside={fold}>
      {!folded && line && (
        <span className={styles.line} data-kind={kind}>
          <InlineCode text={line} />
        </span>
      )}
    </CardHead>
  );
}

function Notes({ notes }: { notes: readonly RequestNote[] }) {
  if (notes.length === 0) return null;
  return (
    <div className={styles.notes}>
      {notes.map(({ text, warns }) => (
        <p key={text} role="note" data-warns={warns || undefined}>
          <Icon name={warns ? 'warning' : 'infoCircle'} />
          {text}
        </p>
      ))}
    </div>
  );
}

function AnsweredCount({
  requestId,
  questions,
  secrets,
}: {
  requestId: string;
  questions: readonly RequestQuestion[];
  secrets: ByQuestion<string>;
}) {
  const choices = useChoices(requestId);
  const done = questions.filter((question) => givenTo(question, choices, secrets).length > 0).length;
  return (
    <span className={styles.count}>{t('agent.request.answered', { done, total: questions.length })}</span>
  );
}

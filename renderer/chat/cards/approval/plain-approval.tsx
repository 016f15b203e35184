import type { FormEvent } from 'react';
import { ASK_APPROVE_OPTION, ASK_DECLINE_OPTION } from '../../../../main/conversation/cards/ask-cards.ts';
import { localize, type ReadableAction } from '../../../../main/conversation/cards/readable-action.ts';
import { CardFoot } from '../../../kit/cards/card.tsx';
import { ConnectorMarks } from '../../../kit/connectors/connector-marks.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { TextArea } from '../../../kit/controls/text-area.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Markdown } from '../../../kit/markdown/markdown.tsx';
import { t } from '../../../kit/translator.ts';
import { ActionFields, DetailFields, DetailsFold, Warnings } from './action-fields.tsx';
import styles from './approval.module.css';
import { ApprovalFrame, Standing } from './approval-frame.tsx';
import { optionsOf } from './approval-rules.ts';
import { answeredText, optionLabel, viaOf } from './approval-words.ts';
import type { Approval } from './use-approval.ts';

export function PlainApproval({ approval }: { approval: Approval }) {
  const { prompt, proposal, content } = approval.card.ask;
  return (
    <ApprovalFrame approval={approval} foot={<Foot approval={approval} />}>
      <div className={styles.head}>
        <h3>{prompt}</h3>
        {proposal?.intent && <p>{proposal.intent}</p>}
      </div>
      {proposal?.actions.map((action, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a request's actions never change, and two may be alike
        <Action key={place} approval={approval} action={action} />
      ))}
      {!proposal && content && <Markdown source={content} kind="chat" />}
    </ApprovalFrame>
  );
}

function Action({ approval, action }: { approval: Approval; action: ReadableAction }) {
  return (
    <div className={styles.action}>
      <div className={styles.named}>
        <h4>
          <ConnectorMarks slugs={[action.toolkit]} />
          {action.title ? localize(action.title) : action.slug}
        </h4>
        <p className={styles.via}>{viaOf(action)}</p>
      </div>
      <Warnings action={action} />
      <ActionFields approval={approval} slots={Object.entries(action.slots)} action={action} />
      {action.details.length > 0 && (
        <DetailsFold open={approval.card.status === 'pending'}>
          <DetailFields action={action} />
        </DetailsFold>
      )}
    </div>
  );
}

function Foot({ approval }: { approval: Approval }) {
  const { card, phase, isHeld, disabled } = approval;
  if (card.status === 'answered') return <Standing icon="check">{answeredText(card)}</Standing>;
  const failed = phase === 'failed';
  return (
    <>
      {failed && <InlineError>{t('proposals.ask.failed')}</InlineError>}
      {phase === 'queued' && <Standing icon="clock">{t('proposals.approval.queued')}</Standing>}
      {phase === 'sent' && <Standing icon="clock">{t('proposals.approval.sent')}</Standing>}
      {phase === 'settled' && <Standing icon="check">{t('proposals.approval.answered')}</Standing>}
      <div className={styles.options}>
        <CardFoot>
          {isHeld ? (
            <Button kind="primary" size="small" disabled={disabled} onClick={approval.sendAgain}>
              {t(failed ? 'common.try-again' : 'proposals.ask.sending')}
            </Button>
          ) : (
            <Options approval={approval} />
          )}
        </CardFoot>
      </div>
      {card.ask.freeText && !card.previewUnavailable && !isHeld && <WrittenAnswer approval={approval} />}
    </>
  );
}

function Options({ approval: { card, disabled, choose } }: { approval: Approval }) {
  return optionsOf(card).map((option) => (
    <Button
      key={option}
      kind={option === ASK_APPROVE_OPTION ? 'primary' : 'secondary'}
      size="small"
      disabled={disabled || (card.previewUnavailable && option !== ASK_DECLINE_OPTION)}
      onClick={() => choose(option)}
    >
      {optionLabel(option)}
    </Button>
  ));
}

function WrittenAnswer({ approval: { disabled, words, write, answer } }: { approval: Approval }) {
  function submit(event: FormEvent) {
    event.preventDefault();
    answer();
  }
  return (
    <form className={styles.written} onSubmit={submit}>
      <TextArea
        label={t('proposals.approval.answer')}
        value={words}
        disabled={disabled}
        onChange={({ target }) => write({ words: target.value })}
      />
      <Button type="submit" size="small" disabled={disabled || words.trim() === ''}>
        {t('proposals.approval.submit')}
      </Button>
    </form>
  );
}

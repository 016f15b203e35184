/** The buttons of a request's card. What was cut short was not seen, and can't be allowed. */
import type { AgentRequest, RequestOption } from '../../../main/conversation/events/agent-request.ts';
import { CardFoot } from '../../kit/cards/card.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { atFirstPress } from '../../kit/controls/first-press.ts';
import { keepCaret } from '../../kit/controls/keep-caret.ts';
import { t } from '../../kit/translator.ts';
import styles from './request-card.module.css';
import { optionOf, widerOptions } from './request-rules.ts';
import { permissionLabel } from './request-words.ts';

/** While it is active, the conversation's next message sends the plan back with its words. */
export interface ModifyPlan {
  active: boolean;
  onToggle: () => void;
}

interface ActionsProps {
  request: AgentRequest;
  onAnswer: (optionId: string) => void;
}

export function PermissionActions({ request, onAnswer }: ActionsProps) {
  const allow = optionOf(request, 'allow_once');
  const button = (option: RequestOption | undefined, isPrimary: boolean) =>
    option && (
      <Button
        key={option.id}
        size="small"
        kind={isPrimary ? 'primary' : 'secondary'}
        onMouseDown={keepCaret}
        onClick={atFirstPress(() => onAnswer(option.id))}
      >
        {permissionLabel(option)}
      </Button>
    );
  return (
    <CardFoot>
      {button(optionOf(request, 'deny'), false)}
      {!request.truncated && [
        ...widerOptions(request).map((wider) => button(wider, !allow)),
        button(allow, true),
      ]}
    </CardFoot>
  );
}

export function PlanActions({ request, modify, onAnswer }: ActionsProps & { modify?: ModifyPlan }) {
  const approve = request.truncated ? undefined : optionOf(request, 'allow_once');
  return (
    <CardFoot>
      {modify && optionOf(request, 'deny') && (
        <span className={styles.modify}>
          <Button size="small" aria-pressed={modify.active} onClick={modify.onToggle}>
            {t('agent.request.modify')}
          </Button>
        </span>
      )}
      {approve && (
        <Button
          size="small"
          kind="primary"
          onMouseDown={keepCaret}
          onClick={atFirstPress(() => onAnswer(approve.id))}
        >
          {t('agent.request.approve')}
        </Button>
      )}
    </CardFoot>
  );
}

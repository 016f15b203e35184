/** A request in one line of a list: its words, and the buttons that settle it there. */
import type {
  AgentRequest,
  OptionKind,
  RequestOption,
} from '../../../main/conversation/events/agent-request.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { atFirstPress } from '../../kit/controls/first-press.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { Code, InlineCode } from '../turn/status/inline-code.tsx';
import { answerRequest } from './answer-request.ts';
import styles from './request-card.module.css';
import { optionOf, quotesCommand } from './request-rules.ts';
import { useAnswering } from './use-answering.ts';

interface DecideProps {
  row: { sessionId: string };
  /** Only one that is `decidableInRow`: these buttons warn of nothing. */
  request: AgentRequest;
  /**
   * Gives the middle button its label, and without it that button is left out. The click finds its
   * option by the kind `allow_rule`, so this has to be the same option of the same request.
   */
  always?: RequestOption;
}

/**
 * Answers a request from within a list row. As soon as `decided` has words, they replace the
 * buttons.
 */
export function Decide({ row, request, always }: DecideProps) {
  const api = useApi();
  const { decided, answer } = useAnswering(request, (given) =>
    answerRequest(api, row.sessionId, request, given),
  );
  if (decided) return <Decided>{decided}</Decided>;

  const choose = (kind: OptionKind) =>
    atFirstPress(() => {
      // Looked up at the press. If the request has no option of this kind, nothing is sent.
      const option = optionOf(request, kind);
      if (option) answer({ optionId: option.id });
    });
  return (
    <span className={styles.decide}>
      <Button size="small" onClick={choose('deny')}>
        {t('agent.turn.deny')}
      </Button>
      {always && (
        <Button size="small" title={always.label} onClick={choose('allow_rule')}>
          {always.label}
        </Button>
      )}
      <Button size="small" kind="primary" onClick={choose('allow_once')}>
        {t('agent.turn.allow-once')}
      </Button>
    </span>
  );
}

/**
 * The `status` role lets screen readers announce the outcome, as the buttons vanish when it
 * appears.
 */
export function Decided({ children }: { children: string }) {
  return (
    <span className={styles.decided} role="status">
      <Icon name="check" />
      {children}
    </span>
  );
}

/**
 * Words a request for display. An empty first question falls back to the title. A command that the
 * words already quote is shown once, within a translated sentence; otherwise it follows the words.
 */
export function AskWords({ request, command }: { request: AgentRequest; command?: string }) {
  const words = request.questions?.[0]?.question || request.title;
  if (command && quotesCommand(words, command)) {
    // Cutting the translation at its placeholder lets the command be an element of its own: "Run
    // {{command}} now" would give "Run " and " now".
    const [before, after] = t('agent.request.run').split('{{command}}');
    return (
      <>
        {before}
        <Code>{command}</Code>
        {after}
      </>
    );
  }
  return (
    <>
      <InlineCode text={words} /> {command && <Code>{command}</Code>}
    </>
  );
}

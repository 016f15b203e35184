/*
 * Fills a CardShell from one record: the kind picks the source label, and pointLine turns the
 * point and summary into the status line. No body is passed, so the shell draws neither a toggle
 * nor a folding part.
 */
import type { WorkCard } from '../../../../main/library/transcript/work-card.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { CardShell, type ShellInputs } from './card-shell.tsx';
import { pointLine } from './work-lines.ts';

interface RunPointCardProps extends ShellInputs {
  card: Pick<WorkCard, 'kind' | 'title' | 'point' | 'summary'>;
  /**
   * Without it no link is drawn. With it, the link stands before whatever actions the page passes.
   */
  openTodo?: () => void;
}

/** News of a to-do or an automation that the product AI runs itself. */
export function RunPointCard({ card, openTodo, actions, ...shell }: RunPointCardProps) {
  return (
    <CardShell
      {...shell}
      provider="noriva"
      source={t(card.kind === 'automation' ? 'work.source-automation' : 'work.source-todo')}
      title={card.title}
      line={pointLine(card)}
      actions={
        <>
          {openTodo && (
            <Button kind="link" size="small" onClick={() => openTodo()}>
              {t('work.open-todo')}
            </Button>
          )}
          {actions}
        </>
      }
    />
  );
}

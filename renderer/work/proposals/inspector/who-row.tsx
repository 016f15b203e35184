import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import type { ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { Popover } from '../../../kit/layers/popover.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { t } from '../../../kit/translator.ts';
import { WHO } from '../editing/edit-sheet.ts';
import { type SheetController, useSheet } from '../editing/sheet-controller.ts';
import { agentName, whoLine } from '../rules/proposal-words.ts';
import { useAppName } from './use-app-name.ts';
import { WhoChoices } from './who-choices.tsx';
import styles from './who-row.module.css';

interface WhoRowProps {
  proposal: TodoProposal;
  agents: AgentsStatus;
  sheet: SheetController;
  /** The to-do is somebody else's. */
  onNotMine: () => void;
}

/** Who does a proposal, where and why, with the way to hand it to another. */
export function WhoRow({ proposal, agents, sheet, onNotMine }: WhoRowProps) {
  const appName = useAppName(proposal.app !== undefined);
  const label = t('proposals.who.change', { title: proposal.title });

  /** Chooses who does it. To choose what holds already takes a refused choice back. */
  function choose(edit: ProposalEdit | undefined) {
    if (edit) sheet.submit({ type: 'edit', edit });
    else sheet.dispatch({ type: 'escape', key: WHO });
  }

  return (
    <div className={styles.who}>
      <div className={styles.row}>
        <AgentMark provider={proposal.by} size="lg" />
        <div className={styles.words}>
          <b>{agentName(proposal)}</b>
          <small>{whoLine(proposal, agents, appName)}</small>
        </div>
        <Popover
          label={label}
          className={styles.panel}
          trigger={({ open, toggle }) => (
            <Button
              size="small"
              aria-label={label}
              aria-haspopup="dialog"
              aria-expanded={open}
              onClick={toggle}
            >
              {t('proposals.who.button')}
              <Icon name="chevronDown" />
            </Button>
          )}
        >
          {(close) => (
            <WhoChoices
              proposal={proposal}
              agents={agents}
              onChoose={choose}
              onNotMine={onNotMine}
              close={close}
            />
          )}
        </Popover>
      </div>
      <WhoRefusal sheet={sheet} />
    </div>
  );
}

/** Why a choice was refused. It is drawn by itself, since the sheet changes with every key in a line. */
function WhoRefusal({ sheet }: { sheet: SheetController }) {
  const error = useSheet(sheet).fields.get(WHO)?.error;
  return error ? <InlineError>{error}</InlineError> : null;
}

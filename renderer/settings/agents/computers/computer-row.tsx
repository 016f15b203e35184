/*
 * Draws one computer with its state and a menu for renaming or removing it. It holds no state
 * itself: the parent says whether the name is being edited and gets the outcome through onRename.
 */
import type { AgentsComputer } from '../../../../main/agents/computer/agents-status.ts';
import { t } from '../../../kit/translator.ts';
import { MoreMenu } from '../../rows/more-menu.tsx';
import { Row } from '../../rows/row.tsx';
import { LabelField } from '../label-field.tsx';
import { StateLine } from '../state-line.tsx';
import { computerLine } from './computer-words.ts';

interface ComputerRowProps {
  computer: AgentsComputer;
  isThis: boolean;
  renaming: boolean;
  onStartRenaming: () => void;
  /**
   * Gets what the name field finishes with; no name means that there is nothing to rename.
   */
  onRename: (name?: string) => void;
  /** This computer is removed elsewhere on the page. */
  onRemove?: () => void;
}

export function ComputerRow(props: ComputerRowProps) {
  const { computer, isThis, renaming, onStartRenaming, onRename, onRemove } = props;
  // Both are needed for the tone, as a sleeping computer can still be marked online and must not
  // look ready.
  const { name, online, asleep } = computer;
  return (
    <Row
      title={renaming ? <LabelField label={name} onFinish={onRename} /> : name}
      detail={
        <StateLine tone={online && !asleep ? 'success' : undefined}>
          {computerLine(computer, isThis)}
        </StateLine>
      }
    >
      <MoreMenu
        name={name}
        items={[
          { label: t('agents.rename-ellipsis'), onPick: onStartRenaming },
          onRemove && { label: t('agents.remove-ellipsis'), onPick: onRemove },
        ]}
      />
    </Row>
  );
}

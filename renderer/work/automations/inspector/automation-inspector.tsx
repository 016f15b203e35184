/*
 * Draws the detail side of one automation: a title that is edited in place, a menu, the
 * properties, the runs, and a sheet that asks before deletion. The only state kept here is whether
 * that sheet is up. Edits leave as patches through onWrite, the rest through the callbacks that
 * were passed in. Choosing delete in the menu merely raises the sheet; onDelete gets the task once
 * the sheet is confirmed.
 */
import { type ReactNode, useRef, useState } from 'react';
import { type AutomationTask, TITLE_MAX } from '../../../../main/agents/automations/automation.ts';
import type { MenuEntry } from '../../../../main/shell/windows/window-records.ts';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import type { AskItem } from '../../../kit/detail-head/ask-pane.ts';
import { ConfirmSheet } from '../../../kit/layers/confirm-sheet.tsx';
import { useMenu } from '../../../kit/menus/use-menu.ts';
import { EditableText } from '../../../kit/properties/editable-text.tsx';
import { t } from '../../../kit/translator.ts';
import { AutomationProperties, type AutomationPropertiesProps } from './automation-properties.tsx';
import { AutomationRuns } from './automation-runs.tsx';
import { InspectorFrame } from './inspector-frame.tsx';

/**
 * The about item takes the automation's id and title along, so the receiver knows which automation
 * the run was opened from.
 */
export type OpenRunChat = (sessionId: string, about: AskItem, cardEventId?: string) => void;

interface AutomationInspectorProps extends AutomationPropertiesProps {
  onTry: () => void;
  onDelete: (task: AutomationTask) => void;
  onOpenChat: OpenRunChat;
  onClose?: () => void;
  /** Under the title. */
  banner?: ReactNode;
  /** At its end. */
  children?: ReactNode;
}

export function AutomationInspector(props: AutomationInspectorProps) {
  const { task, onWrite, onTry, onDelete, onOpenChat, onClose, banner, children } = props;
  const { id, title } = task;
  const [isConfirming, setConfirming] = useState(false);
  return (
    <InspectorFrame
      label={title}
      heading={
        <EditableText
          label={t('automations.title-label')}
          maxLength={TITLE_MAX}
          value={title}
          onCommit={(title) => onWrite({ title })}
        />
      }
      menu={<MoreButton task={task} onTry={onTry} onDelete={() => setConfirming(true)} />}
      onClose={onClose}
      foot={children}
    >
      {banner}
      <AutomationProperties {...props} />
      <AutomationRuns
        task={task}
        onOpen={(sessionId, card) => onOpenChat(sessionId, { kind: 'automation', id, title }, card)}
      />
      {isConfirming && (
        <ConfirmSheet
          title={t('automations.delete-title')}
          body={t('automations.delete-body', { title })}
          confirm={t('common.delete')}
          onCancel={() => setConfirming(false)}
          onConfirm={() => {
            // The sheet comes down before the task is handed on, so it is gone even if this
            // inspector stays on screen for a while.
            setConfirming(false);
            onDelete(task);
          }}
        />
      )}
    </InspectorFrame>
  );
}

/**
 * The separator belongs to the try entry, so that a menu with delete alone doesn't begin with a
 * line.
 */
const TRY: MenuEntry[] = [{ id: 'try', label: t('automations.menu.try') }, { separator: true }];
const DELETE: MenuEntry = { id: 'delete', label: t('automations.menu.delete') };

function MoreButton({
  task,
  onTry,
  onDelete,
}: {
  task: AutomationTask;
  onTry: () => void;
  onDelete: () => void;
}) {
  const anchor = useRef<HTMLSpanElement>(null);
  const openMenu = useMenu();
  // Trying is offered for a task with a trigger while it is active. One that is paused, or that
  // runs by the clock, gets delete alone.
  const items = task.trigger && task.status === 'active' ? [...TRY, DELETE] : [DELETE];
  // Whatever isn't "try" counts as delete, so a further entry in the menu needs a case of its own
  // here first.
  const choose = (id: string) => (id === 'try' ? onTry() : onDelete());
  return (
    <span ref={anchor}>
      <IconButton
        icon="menuDots"
        label={t('automations.more')}
        opens="menu"
        small
        onClick={() => openMenu({ currentTarget: anchor.current }, items, choose)}
      />
    </span>
  );
}

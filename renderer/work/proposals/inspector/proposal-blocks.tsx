/*
 * Draws the lists of a brief one after the other, each either as plain text or, when a sheet is
 * given, as an `EditableList` that reports to it. The revision goes along with the lines so that
 * the sheet can tell an old reading from a new one.
 */
import type { ReactNode } from 'react';
import type { TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import { LINE_LISTS } from '../../../../main/library/todos/todo-proposals.ts';
import { t } from '../../../kit/translator.ts';
import type { SheetController } from '../editing/sheet-controller.ts';
import styles from './brief-list.module.css';
import { EditableList } from './editable-list.tsx';

interface ProposalBlocksProps {
  proposal: TodoProposal;
  editing?: { sheet: SheetController };
  /** The pills of the files that go along. */
  files?: ReactNode;
}

const HEADINGS = {
  done_when: 'proposals.what-youll-get',
  needs_ok: 'proposals.needs-your-ok',
  limits: 'proposals.limits',
} as const;

/** The three lists of a brief. What needs the user's OK can't be edited away. */
export function ProposalBlocks({ proposal: { brief, rev }, editing, files }: ProposalBlocksProps) {
  // File pills are part of the plain `done_when` list, so they show only when that list has lines
  // and isn't being edited.
  return LINE_LISTS.map((list) => {
    const heading = t(HEADINGS[list]);
    const lines = brief[list];
    if (editing && list !== 'needs_ok')
      return (
        <EditableList
          key={list}
          sheet={editing.sheet}
          rev={rev}
          list={list}
          heading={heading}
          lines={lines}
        />
      );
    // Only a plain list disappears when empty. An editable one stays, since its first line is
    // added there.
    if (lines.length === 0) return null;
    return (
      <div key={list} className={styles.block}>
        <h3>{heading}</h3>
        <ul>
          {lines.map(({ id, text }) => (
            <li key={id} className={styles.line}>
              <span className={styles.text}>{text}</span>
            </li>
          ))}
          {list === 'done_when' && files && <li className={styles.files}>{files}</li>}
        </ul>
      </div>
    );
  });
}

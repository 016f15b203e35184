/** One thing that a worker did, as a quiet line, with what belongs under it. */
import { memo, useContext, useState } from 'react';
import { viewerFor } from '../../../main/conversation/files/viewers.ts';
import { ConnectorMarks } from '../../kit/connectors/connector-marks.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { ReadMark } from './read-mark.tsx';
import { hasSteerParts, SteerParts } from './steer-parts.tsx';
import { StepFileText, useStepFile } from './step-file.tsx';
import { PlanEntries, StepIcon } from './step-icon.tsx';
import { StepLinksContext } from './step-links.ts';
import styles from './step-row.module.css';
import { StepThumb } from './step-thumb.tsx';
import { type StepNode, sameNode, stepCount } from './step-tree.ts';
import { StepsToggle } from './steps-toggle.tsx';
import { canUndo, type OnUndo, type StepUndo, undoChange, undoLine, useUndoState } from './undo-store.ts';

/** So many rows lie together, so that the browser can pass over those that are out of sight. */
const PART_ROWS = 50;

export function StepRows({ nodes, nested }: { nodes: readonly StepNode[]; nested?: boolean }) {
  if (nodes.length === 0) return null;
  const parts = Array.from({ length: Math.ceil(nodes.length / PART_ROWS) }, (_, part) => part * PART_ROWS);
  return (
    <div>
      {parts.map((start) => (
        <ul key={start} className={styles.rows}>
          {nodes.slice(start, start + PART_ROWS).map((node) => (
            <StepRow key={node.step.id} node={node} nested={nested} />
          ))}
        </ul>
      ))}
    </div>
  );
}

/** The tree is made anew whenever a turn grows; a row is drawn again only when its own steps changed. */
const StepRow = memo(Row, (before, now) => sameNode(before.node, now.node));

function Row({ node: { step, children }, nested }: { node: StepNode; nested?: boolean }) {
  const { onUndo, onOpenFile, thumbs, ...links } = useContext(StepLinksContext);
  const [isOpen, setOpen] = useState(false);
  const state = useUndoState(step.undo?.checkpointId);
  const { file, open, failure } = useStepFile(step, onOpenFile);
  const { title, detail, alert } = {
    ...undoLine(step, state),
    ...(failure && { detail: failure, alert: true }),
  };
  const you = step.you && !nested ? links.you : undefined;
  const parts = step.you && hasSteerParts(step.message) && (
    <SteerParts message={step.message} sessionId={you?.sessionId} />
  );
  const partsAreAll = !title && step.status !== 'pending';

  return (
    <li className={styles.row}>
      <div className={styles.line} data-status={step.status} data-you={step.you}>
        <StepIcon step={step} />
        {(step.connectorSlugs || step.toolNames) && (
          <ConnectorMarks slugs={step.connectorSlugs} tools={step.toolNames} />
        )}
        <div className={styles.words}>
          <StepFileText text={title} file={file} onOpen={open} />
          {partsAreAll && parts}
          {detail && ' '}
          {detail && (
            <span className={styles.detail} role={alert ? 'alert' : undefined}>
              <StepFileText text={detail} file={alert ? undefined : file} onOpen={open} />
            </span>
          )}
        </div>
        {step.undo && onUndo && canUndo(state) && (
          <UndoButton undo={step.undo} working={state?.status === 'working'} onUndo={onUndo} />
        )}
        {you && you.provider !== 'noriva' && (
          <ReadMark taken={step.status === 'done'} at={step.takenAt} provider={you.provider} />
        )}
        {children.length > 0 && (
          <StepsToggle expanded={isOpen} onToggle={() => setOpen(!isOpen)}>
            {stepCount(children.length)}
          </StepsToggle>
        )}
      </div>
      {!partsAreAll && parts}
      {thumbs && step.file && viewerFor(step.file.inShared) === 'image' && (
        <StepThumb file={step.file} thumbs={thumbs} />
      )}
      {step.entries && <PlanEntries entries={step.entries} />}
      {isOpen && <StepRows nodes={children} nested />}
    </li>
  );
}

function UndoButton({ undo, working, onUndo }: { undo: StepUndo; working: boolean; onUndo: OnUndo }) {
  return (
    <Button size="small" disabled={working} onClick={() => undoChange(undo.checkpointId, () => onUndo(undo))}>
      {t('menu.undo')}
    </Button>
  );
}

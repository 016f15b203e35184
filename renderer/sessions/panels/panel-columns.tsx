import type { ReactNode } from 'react';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './panel-columns.module.css';
import type { PanelId, PanelMode } from './use-panels.ts';

export interface PanelSpec {
  id: PanelId;
  label: string;
  count?: number;
  hint?: string;
  /** Stands in the panel's head. */
  tools?: ReactNode;
  body: ReactNode;
}

interface PanelTogglesProps {
  panels: readonly Pick<PanelSpec, 'id' | 'label' | 'count'>[];
  open: readonly PanelId[];
  onToggle: (panel: PanelId) => void;
}

/** Open and close the panels from the head of the session. */
export function PanelToggles({ panels, open, onToggle }: PanelTogglesProps) {
  return panels.map(({ id, label, count }) => {
    const isOpen = open.includes(id);
    return (
      <button
        key={id}
        type="button"
        className={styles.toggle}
        aria-pressed={isOpen}
        title={t(isOpen ? 'ui.panel-hide' : 'ui.panel-show', { panel: label })}
        onClick={() => onToggle(id)}
      >
        <Icon name={id === 'transcript' ? 'panelTranscript' : 'panelFollowUps'} />
        <span>{label}</span>
        {count !== undefined && <small>{count}</small>}
      </button>
    );
  });
}

interface PanelColumnsProps {
  mode: PanelMode;
  panels: readonly PanelSpec[];
  open: readonly PanelId[];
  focus: PanelId | undefined;
  onFocus: (panel: PanelId) => void;
  onClose: (panel: PanelId) => void;
}

/** The open panels: a column for each where there is room, else one that they take turns in. */
export function PanelColumns({ mode, panels, open, focus, onFocus, onClose }: PanelColumnsProps) {
  const shown = panels.filter(({ id }) => open.includes(id));
  const front = shown.find(({ id }) => id === focus) ?? shown[0];
  if (!front) return null;
  if (mode === 'columns') {
    return shown.map((panel) => (
      <Column key={panel.id} panel={panel} onClose={onClose}>
        <strong>{panel.label}</strong>
      </Column>
    ));
  }
  return (
    <Column panel={front} onClose={onClose}>
      {shown.length > 1 ? (
        <SegmentedControl
          fitted
          label={t('ui.panels')}
          options={shown.map(({ id, label, count }) => ({ value: id, label, count }))}
          value={front.id}
          onChange={onFocus}
        />
      ) : (
        <strong>{front.label}</strong>
      )}
    </Column>
  );
}

interface ColumnProps {
  panel: PanelSpec;
  onClose: (panel: PanelId) => void;
  /** What the head names it with. */
  children: ReactNode;
}

function Column({ panel: { id, label, hint, tools, body }, onClose, children }: ColumnProps) {
  return (
    <section className={styles.column} aria-label={label} data-panel={id}>
      <header className={styles.head}>
        {children}
        {hint && <span className={styles.hint}>{hint}</span>}
        <div className={styles.tools}>
          {tools}
          <IconButton
            icon="close"
            small
            label={t('ui.close-panel', { panel: label })}
            onClick={() => onClose(id)}
          />
        </div>
      </header>
      <div className={styles.body}>{body}</div>
    </section>
  );
}

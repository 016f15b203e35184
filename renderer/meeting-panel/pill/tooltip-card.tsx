/*
 * Lays out a tooltip's title and, if there is one, its line, set apart in a bdi so that its
 * writing direction doesn't affect what surrounds it.
 */
import type { PanelEdge, PanelTooltip } from '../../../main/live/panel/panel-messages.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import styles from './tooltip-card.module.css';

export function TooltipCard({ tooltip, edge }: { tooltip: PanelTooltip; edge: PanelEdge }) {
  // The spinner sits within the line, so reconnecting shows nothing without one.
  const { title, line, inProgress, reconnecting } = tooltip;
  return (
    <main className={styles.place} data-edge={edge}>
      <div className={styles.card}>
        <h1>{title}</h1>
        {line && (
          <p data-heard={inProgress || undefined}>
            {reconnecting && <Spinner />}
            <span className={styles.words}>
              <bdi>{line}</bdi>
            </span>
          </p>
        )}
      </div>
    </main>
  );
}

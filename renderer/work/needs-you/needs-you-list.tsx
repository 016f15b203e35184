/** Everything in the account that waits for the user: one line with the count, which opens into the list. */
import { useMemo, useRef } from 'react';
import type { NeedsYouItem } from '../../../main/shell/attention/needs-you-item.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Dot } from '../../kit/feedback/dot.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { t } from '../../kit/translator.ts';
import { type NeedsRecords, needsEntries } from './needs-entries.ts';
import { NeedsItem, type NeedsOpening } from './needs-item.tsx';
import styles from './needs-you-list.module.css';

interface NeedsYouListProps extends NeedsOpening, Omit<NeedsRecords, 'plans'> {
  items: readonly NeedsYouItem[];
  plans?: NeedsRecords['plans'];
  expanded: boolean;
  onExpand: (expanded: boolean) => void;
}

const NO_PLANS: NeedsRecords['plans'] = [];

export function NeedsYouList({ expanded, onExpand, ...list }: NeedsYouListProps) {
  const head = useRef<HTMLButtonElement>(null);
  if (list.items.length === 0) return null;
  const count = t('work.tray.needs', { count: list.items.length });

  function close() {
    head.current?.focus();
    onExpand(false);
  }

  return (
    <section className={styles.block} aria-label={count} data-raised>
      <button
        ref={head}
        type="button"
        className={styles.head}
        aria-expanded={expanded}
        onClick={() => onExpand(!expanded)}
      >
        <Dot tone="need" />
        {count}
        <Icon name="chevronDown" className={styles.chevron} />
      </button>
      {expanded && <WorkList {...list} onClose={close} />}
    </section>
  );
}

function WorkList(props: Omit<NeedsYouListProps, 'expanded' | 'onExpand'> & { onClose: () => void }) {
  const { items, rows, plans = NO_PLANS, todos, onClose, ...opening } = props;
  const proposalsOn = useProposalsOn();
  const entries = useMemo(() => needsEntries(items, { rows, plans, todos }), [items, rows, plans, todos]);
  const caption = t('work.point.needs-you');
  return (
    <>
      {entries.length > 0 && (
        <div className={styles.list}>
          <p className={styles.caption} aria-hidden="true">
            {caption}
          </p>
          <ul aria-label={caption}>
            {entries.map((entry) => (
              <NeedsItem key={entry.key} entry={entry} proposalsOn={proposalsOn} {...opening} />
            ))}
          </ul>
        </div>
      )}
      <div className={styles.foot}>
        <Button kind="quiet" size="small" onClick={onClose}>
          {t('agent.turn.show-less')}
          <Icon name="chevronDown" />
        </Button>
      </div>
    </>
  );
}

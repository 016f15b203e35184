/*
 * Builds the bell's section about speakers without a name, or none if there is nothing to ask.
 * Recordings pass through namingItems, which leaves out those put off within the last week, and
 * the rest are grouped by reason. "Not now" stores a new dismissal, and the next draw works out
 * the items from it.
 */
import { useMemo } from 'react';
import { isRecord } from '../../main/base/values/stored-values.ts';
import { Button } from '../kit/controls/button.tsx';
import { useNamingRecordings } from '../kit/data/library-lists.ts';
import { useSame } from '../kit/data/use-same.ts';
import { LongList } from '../kit/long-lists/long-list.tsx';
import { usePersisted } from '../kit/page/use-persisted.ts';
import { useContextLayer } from '../kit/status/context-layer.ts';
import { t } from '../kit/translator.ts';
import type { BellSection } from './bell-section.ts';
import {
  type Dismissals,
  NAMING_REASONS,
  type NamingItem,
  type NamingReason,
  namingItems,
  rowDetail,
  standingDismissals,
  withDismissal,
} from './naming-items.ts';
import styles from './notifications-bell.module.css';

/** Two lines, with a little room around them. */
const REMINDER_HEIGHT = 44;

export type OpenSpeaker = (sessionId: string, speakerNo: number) => void;

/**
 * A single object for all draws, so the default keeps its identity.
 */
const NONE: Dismissals = {};

/**
 * Checks the container and not the values in it. An entry whose age comes out as NaN fails the
 * "less than a week" test and counts as over.
 */
function isDismissals(value: unknown): value is Dismissals {
  return isRecord(value);
}

export function useNamingSection(onOpen: OpenSpeaker, openedAt: number): BellSection | undefined {
  const layer = useContextLayer();
  const { phase1 } = layer;
  const recordings = useNamingRecordings(phase1).data;
  // The standing ids are a new array at each draw. Without useSame the memo below would see a
  // changed dependency each time and go through all recordings again.
  const [dismissals, setDismissals] = usePersisted('notifications:dismissed', NONE, isDismissals);

  // With time they end, also in a window that stays open.
  const putOff = useSame([...standingDismissals(dismissals, Date.now())]);
  // An old account has thousands of them, and the bell is drawn with each step through the list beside it.
  const items = useMemo(
    () => namingItems(recordings ?? [], layer, new Set(putOff)),
    [recordings, layer, putOff],
  );
  // Also the case while the recordings are still being read, as they then count as an empty list.
  if (items.length === 0) return undefined;
  return {
    id: 'naming',
    news: items.some(({ attentionAt }) => attentionAt > openedAt),
    // The groups follow the order of NAMING_REASONS: guesses first, then the user's own voice,
    // then the unnamed. A recording has one reason, so it appears in one group.
    content: (close) =>
      NAMING_REASONS.map((reason) => (
        <Reminders
          key={reason}
          reason={reason}
          items={items.filter((item) => item.reason === reason)}
          onOpen={({ session, speakerNo }) => {
            // The popover goes first, so that it doesn't lie over the session that is opened.
            close();
            onOpen(session.sessionId, speakerNo);
          }}
          onNotNow={({ session }) => setDismissals(withDismissal(dismissals, session.sessionId, Date.now()))}
        />
      )),
  };
}

/**
 * These texts are looked up once, when the module loads. A reason without one gets a title and no
 * explanation.
 */
const WHY: Record<NamingReason, string | undefined> = {
  guess: t('notices.guess.why'),
  self: t('notices.self.why'),
  unnamed: undefined,
};

interface RemindersProps {
  reason: NamingReason;
  items: readonly NamingItem[];
  onOpen: (item: NamingItem) => void;
  onNotNow: (item: NamingItem) => void;
}

function Reminders({ reason, items, onOpen, onNotNow }: RemindersProps) {
  // The section asks for all three groups, so an empty one must drop its own heading.
  if (items.length === 0) return null;
  // The list and the rows get the same fixed height. A row with another height would no longer fit
  // the list's reckoning.
  return (
    <div>
      <h4>{t(`notices.${reason}.title`)}</h4>
      {WHY[reason] && <p className={styles.note}>{WHY[reason]}</p>}
      <LongList entries={items} rowHeight={REMINDER_HEIGHT}>
        {(item) => (
          <div className={styles.reminder} style={{ height: REMINDER_HEIGHT }}>
            <button type="button" title={item.session.title} onClick={() => onOpen(item)}>
              <strong>{item.session.title}</strong>
              <small>{rowDetail(item)}</small>
            </button>
            <Button kind="quiet" size="small" onClick={() => onNotNow(item)}>
              {t('notices.not-now')}
            </Button>
          </div>
        )}
      </LongList>
    </div>
  );
}

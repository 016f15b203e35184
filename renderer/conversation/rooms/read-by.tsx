/*
 * Shows under a message who has read it, as a button with a few agent marks that opens the full
 * list in a popover. The room's receipt for the message feeds the marks, the label and the list
 * alike, so they agree. A message without a receipt draws nothing.
 */
import { Popover } from '../../kit/layers/popover.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import { memberName } from './member-name.tsx';
import styles from './read-by.module.css';
import { type Got, ReadByList } from './read-by-list.tsx';
import type { ReadState, Room } from './room.ts';

/**
 * Those beyond this number are only counted: five members give three marks and "+2".
 */
const MARKS = 3;

/** The receipt under a message: the marks of who has read it, and faint ones of who hasn't yet. */
export function ReadBy({ id, room, got }: { id: string; room: Room; got?: Got }) {
  const state = room.readBy.get(id);
  if (!state) return null;
  const label = receiptLabel(state, room);
  // Readers come first, so when there are too many for the marks, the waiting ones are the first
  // to drop into the count.
  const everybody = [...state.readers, ...state.waiting];
  return (
    <Popover
      label={t('room.list-label')}
      className={styles.layer}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={styles.receipt}
          aria-label={label}
          aria-haspopup="dialog"
          aria-expanded={open}
          title={label}
          onClick={toggle}
        >
          {everybody.slice(0, MARKS).map((each) => {
            const member = room.member(each.key);
            if (!member) return null;
            // Only waiting entries have a `why`. The `|| undefined` leaves the attribute out for
            // readers, as React would otherwise write `data-waiting="false"`, which a selector on
            // the bare attribute still matches.
            return (
              <span key={each.key} className={styles.mark} data-waiting={'why' in each || undefined}>
                <AgentMark provider={member.provider} size="xs" />
              </span>
            );
          })}
          {everybody.length > MARKS && `+${everybody.length - MARKS}`}
        </button>
      )}
    >
      {() => <ReadByList state={state} room={room} got={got} />}
    </Popover>
  );
}

function receiptLabel({ readers, waiting }: ReadState, room: Room): string {
  const [first] = readers;
  if (!first) return t('room.not-yet-count', { count: waiting.length });
  // This is false for several readers and undefined for a single one that the room can't resolve;
  // both then get the counted label.
  const only = readers.length === 1 && room.member(first.key);
  return only
    ? t('room.read-by', { name: memberName(only) })
    : t('room.read-by-count', { count: readers.length });
}

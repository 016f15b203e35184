/*
 * Draws the opened receipt of one message: first its readers with the time of each reading, then
 * the members still waited for, each with a reason. Both groups hold only keys, which are resolved
 * through the room as each row is drawn. A long waiting group starts as a button that shows its
 * size, and a click swaps the button for the rows. Whatever `got` holds for a member goes below
 * its row.
 */
import { type ReactNode, useState } from 'react';
import { instantOf } from '../../../main/base/values/instants.ts';
import { formatUntil } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import { MemberName, memberName } from './member-name.tsx';
import styles from './read-by.module.css';
import type { ReadState, Room, RoomMember, WaitReason } from './room.ts';

/** More waiting members than this stand behind a button. */
const FOLDED = 3;

/**
 * The `satisfies` clause makes the compiler demand a text for each reason, so a new `WaitReason`
 * can't be left without one.
 */
const WHEN = {
  earlier: 'room.when-earlier',
  reply: 'room.not-yet',
  next: 'room.when-next',
  running: 'room.when-running',
  offline: 'room.when-offline',
} as const satisfies Record<WaitReason, string>;

/** By member, something more to show under its row: the brief that it was given, say. */
export type Got = ReadonlyMap<string, ReactNode>;

export function ReadByList({ state, room, got }: { state: ReadState; room: Room; got?: Got }) {
  const { readers, waiting } = state;
  const [unfolded, setUnfolded] = useState(false);
  // Three waiting members are listed at once, while four are folded. This is worked out at each
  // drawing, so a group that shrinks to three shows its rows without a click. Nothing sets
  // `unfolded` back, so an opened group stays open as long as this component is mounted.
  const isFolded = waiting.length > FOLDED && !unfolded;
  const row = (key: string, side: string) => (
    <MemberRow key={key} member={room.member(key)} side={side} below={got?.get(key)} />
  );
  return (
    <div className={styles.list}>
      {readers.length > 0 && (
        <div>
          <p className={styles.caption}>{t('room.read-by-count', { count: readers.length })}</p>
          {readers.map(({ key, at }) => row(key, readTime(at)))}
        </div>
      )}
      {isFolded && (
        <button type="button" className={styles.caption} onClick={() => setUnfolded(true)}>
          {t('room.not-yet-count', { count: waiting.length })}
          <Icon name="chevronDown" />
        </button>
      )}
      {!isFolded && waiting.length > 0 && (
        <div>
          <p className={styles.caption}>{t('room.not-yet')}</p>
          {waiting.map(({ key, why }) => row(key, t(WHEN[why])))}
        </div>
      )}
    </div>
  );
}

function MemberRow({ member, side, below }: { member?: RoomMember; side: string; below: ReactNode }) {
  // A key that the room can't resolve draws nothing, not even what `got` has for it.
  if (!member) return null;
  return (
    <>
      <div className={styles.row}>
        <AgentMark provider={member.provider} size="xs" />
        <span className={styles.name} title={memberName(member)}>
          <MemberName member={member} />
        </span>
        <span className={styles.side}>{side}</span>
      </div>
      {below}
    </>
  );
}

function readTime(stamp: string): string {
  const instant = instantOf(stamp);
  // A stamp that can't be read as an instant leaves the side text empty; the row itself stays.
  return instant === undefined ? '' : formatUntil(instant);
}

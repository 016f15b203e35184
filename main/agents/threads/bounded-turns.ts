/**
 * Of a long thread the daemon returns only the end, and long turns perhaps cut short. What was read before is worth
 * more than that: a bounded read adds to it and fills it in, and takes nothing away.
 */
import { present, unlessEmpty } from '../../base/values/stored-values.ts';
import { isSameTurn, type LocalTurn, turnIds } from '../../conversation/events/local-turns.ts';
import type { ThreadTurns, TurnPosition } from '../../library/conversations/agent-thread.ts';

/** Where so many turns lie in their thread, given the place of the last. */
export function positionOf(count: number, tailOrdinal: number | undefined): TurnPosition | undefined {
  if (tailOrdinal === undefined || !Number.isInteger(tailOrdinal)) return undefined;
  return count > 0 && tailOrdinal >= count - 1
    ? { first: tailOrdinal - count + 1, last: tailOrdinal }
    : undefined;
}

export function mergeBoundedTurns(stored: ThreadTurns | undefined, returned: ThreadTurns): ThreadTurns {
  const lastStored = stored?.turns.at(-1);
  if (!stored || !lastStored) return returned;

  const storedIds = new Set(stored.turns.flatMap(turnIds));
  const lastShared = returned.turns.findLast((turn) => turnIds(turn).some((id) => storedIds.has(id)));
  if (!lastShared) {
    const hasMovedPast = stored.bounds && returned.bounds && returned.bounds.first > stored.bounds.last;
    return hasMovedPast ? returned : stored;
  }

  const byId = new Map(returned.turns.flatMap((turn) => turnIds(turn).map((id) => [id, turn] as const)));
  const turns = stored.turns.map((turn) => {
    const [again] = turnIds(turn).flatMap((id) => byId.get(id) ?? []);
    return again ? fullerTurn(turn, again) : turn;
  });
  if (!isSameTurn(lastShared, lastStored)) return { ...stored, turns };
  const following = returned.turns.slice(returned.turns.lastIndexOf(lastShared) + 1);
  return present({ turns: [...turns, ...following], bounds: extended(stored.bounds, returned.bounds) });
}

function extended(stored: TurnPosition | undefined, returned: TurnPosition | undefined) {
  return stored && returned
    ? { first: stored.first, last: Math.max(stored.last, returned.last) }
    : (returned ?? stored);
}

/** The stored turn itself where the returned one adds nothing. */
function fullerTurn(stored: LocalTurn, returned: LocalTurn): LocalTurn {
  const { items: storedItems = [], aliases: storedAliases = [] } = stored;
  const user = longer(stored.user, returned.user);
  const reply = longer(stored.reply, returned.reply);
  const items = longer(storedItems, returned.items ?? []);
  const aliases = [...new Set([...storedAliases, ...(returned.aliases ?? [])])];
  const hasSameAliases = JSON.stringify(aliases) === JSON.stringify(storedAliases);
  if (user === stored.user && reply === stored.reply && items === storedItems && hasSameAliases)
    return stored;
  return present({ ...stored, user, reply, items: unlessEmpty(items), aliases: unlessEmpty(aliases) });
}

function longer<Version extends { length: number }>(stored: Version, returned: Version): Version {
  return returned.length > stored.length ? returned : stored;
}

import { present, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import { SECTION_NAME_MAX, type ThreadOrderChange } from '../../shell/thread-order/thread-order.ts';
import {
  boundedString,
  fail,
  finiteNumber,
  optional,
  orNull,
  trimmed,
  uuid,
  uuids,
} from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type ThreadOrder = typeof IpcInvoke.threadOrder;

export interface ThreadOrderDeps {
  threadOrder: ServiceOf<ThreadOrder>;
}

export function threadOrderHandlers({ threadOrder }: ThreadOrderDeps): Handlers<ThreadOrder> {
  return {
    get: handle(() => threadOrder.get()),
    change: handle((change) => threadOrder.change(threadOrderChange(change))),
  };
}

function threadOrderChange(value: unknown): ThreadOrderChange {
  const change = recordOf(value);
  switch (change.kind) {
    case 'move':
      return move(change);
    case 'create':
      return {
        kind: change.kind,
        id: uuid(change.id),
        name: sectionName(change.name),
        place: finiteNumber(change.place, 'place'),
        ids: uuids(change.ids),
      };
    case 'rename':
      return { kind: change.kind, id: uuid(change.id), name: sectionName(change.name) };
    case 'delete':
      return { kind: change.kind, id: uuid(change.id) };
    default:
      return fail('change');
  }
}

function move({ ids: given, place, pinned, section }: StoredRecord): ThreadOrderChange {
  const ids = uuids(given);
  if (place !== undefined && ids.length !== 1) return fail('place');
  if (pinned !== undefined && (pinned !== true || section !== null)) return fail('group');
  return present<ThreadOrderChange>({
    kind: 'move',
    ids,
    pinned,
    section: orNull(uuid)(section),
    place: optional(place, (number) => finiteNumber(number, 'place')),
  });
}

function sectionName(value: unknown): string {
  return boundedString(trimmed(value), SECTION_NAME_MAX, 'section name');
}

/**
 * After a change the core answers a whole list again, as new records. Those that say the same as before are replaced
 * by the very ones that the page already has, so that only the rows that changed are drawn again.
 */
export function withKnownParts<Value>(known: unknown, answer: Value): Value;
export function withKnownParts(known: unknown, answer: unknown): unknown {
  if (Object.is(known, answer)) return known;
  if (Array.isArray(known) && Array.isArray(answer)) return listWithKnown(known, answer);
  if (isPlain(known) && isPlain(answer)) return recordWithKnown(known, answer);
  return answer;
}

function listWithKnown(known: readonly unknown[], answer: readonly unknown[]): readonly unknown[] {
  const knownById = new Map(known.map((each) => [idOf(each), each]));
  const list = answer.map((each, place) => {
    const id = idOf(each);
    return withKnownParts(id === undefined ? known[place] : knownById.get(id), each);
  });
  const same = list.length === known.length && list.every((each, place) => Object.is(each, known[place]));
  return same ? known : list;
}

type Plain = Readonly<Record<string, unknown>>;

function recordWithKnown(known: Plain, answer: Plain): Plain {
  const names = Object.keys(answer);
  const record = Object.fromEntries(names.map((name) => [name, withKnownParts(known[name], answer[name])]));
  const same =
    names.length === Object.keys(known).length &&
    names.every((name) => Object.hasOwn(known, name) && Object.is(record[name], known[name]));
  return same ? known : record;
}

/** Rows move when a list is sorted anew: most have an id to be known by. */
function idOf(value: unknown): unknown {
  return isPlain(value) ? (value.id ?? value.sessionId) : undefined;
}

function isPlain(value: unknown): value is Plain {
  return typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
}

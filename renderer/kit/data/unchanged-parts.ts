/**
 * After a change the core answers a whole list again, as new records. Those that say the same as before are replaced
 * by the very ones that the page already has, so that only the rows that changed are drawn again.
 */
export function withKnownParts<Value>(known: unknown, answer: Value): Value;
export function withKnownParts(known: unknown, answer: unknown): unknown {
  if (saysTheSame(known, answer)) return known;
  if (Array.isArray(known) && Array.isArray(answer)) return listWithKnown(known, answer);
  if (isPlain(known) && isPlain(answer))
    return Object.fromEntries(
      Object.entries(answer).map(([name, value]) => [name, withKnownParts(known[name], value)]),
    );
  return answer;
}

/** The lists that came out of here. Whoever is handed one has nothing left to replace in it. */
const finished = new WeakSet<readonly unknown[]>();

/** Rows move when a list is sorted anew: most have an id to be known by. */
function listWithKnown(known: readonly unknown[], answer: readonly unknown[]): readonly unknown[] {
  if (finished.has(answer)) return answer;
  let knownById: Map<unknown, unknown> | undefined;
  function withKnown(each: unknown, place: number): unknown {
    const id = idOf(each);
    if (id === undefined || id === idOf(known[place])) return withKnownParts(known[place], each);
    knownById ??= new Map(known.map((row) => [idOf(row), row]));
    return withKnownParts(knownById.get(id), each);
  }
  const list = [...answer];
  for (let place = 0; place < list.length; place++)
    if (list[place] !== known[place]) list[place] = withKnown(list[place], place);
  finished.add(list);
  return list;
}

function idOf(value: unknown): unknown {
  return isPlain(value) ? (value.id ?? value.sessionId) : undefined;
}

type Plain = Readonly<Record<string, unknown>>;

function isPlain(value: unknown): value is Plain {
  return typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
}

/** Goes through thousands of rows at every change, and so makes nothing on its way. */
function saysTheSame(known: unknown, answer: unknown): boolean {
  if (Object.is(known, answer)) return true;
  if (Array.isArray(known) && Array.isArray(answer)) {
    if (known.length !== answer.length) return false;
    // Nearly all rows are the very same, and a call for each of thousands takes longer than to look.
    for (let place = 0; place < known.length; place++)
      if (known[place] !== answer[place] && !saysTheSame(known[place], answer[place])) return false;
    return true;
  }
  if (!isPlain(known) || !isPlain(answer)) return false;
  let names = 0;
  for (const name in answer) {
    if (!Object.hasOwn(known, name) || !saysTheSame(known[name], answer[name])) return false;
    names++;
  }
  for (const _ in known) names--;
  return names === 0;
}

import { useMemo, useState } from 'react';
import { withKnownParts } from './unchanged-parts.ts';

/** The value of last time, or its parts, wherever they say the same. `merge` answers which, and is always the same. */
export function useSame<Value>(
  value: Value,
  merge: (known: Value, value: Value) => Value = withKnownParts,
): Value {
  const [last] = useState(() => ({ value }));
  return useMemo(() => {
    last.value = merge(last.value, value);
    return last.value;
  }, [last, value, merge]);
}

import { useMemo, useState } from 'react';
import { withKnownParts } from './unchanged-parts.ts';

/**
 * Hands on the very records of the last drawing wherever the new ones say the same, so that nothing below is drawn
 * again for them. `merge` must be the same function each time.
 */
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

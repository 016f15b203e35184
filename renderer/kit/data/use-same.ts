import { useMemo, useState } from 'react';
import { withKnownParts } from './unchanged-parts.ts';

/** The value of last time, or its parts, wherever they say the same. */
export function useSame<Value>(value: Value): Value {
  const [last] = useState(() => ({ value }));
  return useMemo(() => {
    last.value = withKnownParts(last.value, value);
    return last.value;
  }, [last, value]);
}

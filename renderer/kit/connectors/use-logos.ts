import { useEffect, useMemo, useReducer } from 'react';
import { useApi } from '../api.tsx';
import { createLogoMemory } from './logo-memory.ts';

const logos = createLogoMemory();

/** The addresses of a list that is one text: made anew at each drawing, it stays the same for the hooks. */
const addressesIn = (list: string): string[] => JSON.parse(list);

/** The pictures at these addresses, as far as they are known. Those that aren't are read, and shown together. */
export function useLogos(addresses: readonly string[]): ReadonlyMap<string, string> {
  const { logo } = useApi().connectors;
  const [reads, countRead] = useReducer((count: number) => count + 1, 0);
  const wanted = JSON.stringify([...new Set(addresses)].sort());

  useEffect(() => {
    const unknown = addressesIn(wanted).filter((address) => address && !logos.known.has(address));
    if (unknown.length === 0) return;
    let isWanted = true;
    Promise.allSettled(unknown.map((address) => logos.read(address, logo))).then(
      () => isWanted && countRead(),
    );
    return () => {
      isWanted = false;
    };
  }, [wanted, logo]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each read may have added to what is known
  return useMemo(() => {
    const known = addressesIn(wanted).map((address) => [address, logos.known.get(address)] as const);
    return new Map(known.flatMap(([address, picture]) => (picture ? [[address, picture]] : [])));
  }, [wanted, reads]);
}

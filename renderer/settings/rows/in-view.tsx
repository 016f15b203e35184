import type { ReactNode } from 'react';

/** Something that is said far from what it is about: it is brought into view. Key it by what it says. */
export function InView({ children }: { children: ReactNode }) {
  return <div ref={bringIntoView}>{children}</div>;
}

function bringIntoView(element: HTMLElement | null) {
  element?.scrollIntoView({ block: 'nearest' });
}

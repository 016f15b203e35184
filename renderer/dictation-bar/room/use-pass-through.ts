import { useEffect } from 'react';
import { useBar } from '../bar.ts';

export const elementAt = ({ clientX, clientY }: MouseEvent) => document.elementFromPoint(clientX, clientY);

export function usePassThrough(): void {
  const { bridge, passThrough } = useBar();
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    addEventListener('mousemove', (event) => passThrough.pointAt(elementAt(event)), { signal });
    // The helper must know of a press before the control that was pressed asks anything of it.
    addEventListener('pointerdown', () => bridge.press(Date.now()), { signal, capture: true });
    return () => listening.abort();
  }, [bridge, passThrough]);
}

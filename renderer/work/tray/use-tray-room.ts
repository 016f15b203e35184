import { type RefObject, useLayoutEffect, useState } from 'react';
import { COMPOSER_AREA } from '../../conversation/scroller/scroller-marks.ts';
import { type TrayRoom, trayRoom } from './rules/tray-room.ts';

/**
 * Keeps a panel above the composer inside its column. The panel marks the area that scrolls with `data-tray-rows`, and
 * bounds it by the answer. What the bounds are made of doesn't depend on them, so measuring can't feed itself.
 */
export function useTrayRoom(panel: RefObject<HTMLElement | null>, draws: boolean): TrayRoom | undefined {
  const [room, setRoom] = useState<TrayRoom>();

  useLayoutEffect(() => {
    const element = panel.current;
    if (!draws || !element) return;
    const block = element.closest<HTMLElement>(COMPOSER_AREA) ?? element.parentElement;

    const measure = () => {
      const { bottom, height } = element.getBoundingClientRect();
      if (height === 0) return;
      const rows = element.querySelector('[data-tray-rows]')?.getBoundingClientRect().height ?? 0;
      const next = trayRoom(block?.offsetParent?.getBoundingClientRect().top ?? 0, bottom, height - rows);
      setRoom((known) => (known?.rows === next.rows && known.open === next.open ? known : next));
    };

    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    if (block) sizes.observe(block);
    window.addEventListener('resize', measure);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', measure);
    };
  }, [panel, draws]);

  return room;
}

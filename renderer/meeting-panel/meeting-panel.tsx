import { type MouseEvent, useEffect, useRef } from 'react';
import { useStore } from '../kit/data/store.ts';
import { bridge } from './bridge.ts';
import { Card } from './cards/card.tsx';
import { followDrag, HANDLE_EXCLUDES } from './controls/follow-drag.ts';
import styles from './meeting-panel.module.css';
import { OpenPanel } from './open/open-panel.tsx';
import { page } from './page.ts';
import { Pill } from './pill/pill.tsx';

/** The pill, a card or the open panel. Wherever it isn't a control, the window can be dragged by it. */
export function MeetingPanel() {
  const { state, appearance, edge } = useStore(page.shown);
  const root = useRef<HTMLElement>(null);
  useEffect(() => (root.current ? followDrag(root.current, bridge.drag, HANDLE_EXCLUDES) : undefined), []);

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: a click beside a menu closes it, as its own button does
    <main
      ref={root}
      className={styles.root}
      data-appearance={appearance}
      data-edge={edge}
      data-raised
      hidden={appearance === 'hidden'}
      onPointerEnter={() => page.point(true)}
      onPointerLeave={() => page.point(false)}
      onClick={closeMenus}
    >
      {appearance === 'pill' && state.kind === 'meeting' && <Pill meeting={state} />}
      {appearance === 'card' && <Card key={state.kind} state={state} />}
      <OpenPanel />
    </main>
  );
}

function closeMenus({ target }: MouseEvent): void {
  if (target instanceof Element && !target.closest('button')) page.closeMore();
}

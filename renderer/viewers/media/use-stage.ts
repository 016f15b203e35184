/** The place where a picture is looked at: its size, and what the pointer and the keys do there. */
import { type MouseEvent, type PointerEvent, useEffect, useEffectEvent, useState } from 'react';
import { meantElsewhere } from '../../kit/lists/list-keys.ts';
import type { Size, View } from './image-view.ts';
import type { ImageControls, Point } from './use-image-view.ts';

const WHEEL_RATE = 0.0015;
/** A pinch on a trackpad arrives as a wheel with Ctrl held, in small steps. */
const PINCH_RATE = 0.01;

const UNMEASURED: Size = { width: 0, height: 0 };

export function useStageSize(stage: HTMLElement | null): Size {
  const [size, setSize] = useState(UNMEASURED);
  useEffect(() => {
    if (!stage) return;
    const sizes = new ResizeObserver(([entry]) => {
      if (entry) setSize({ width: entry.contentRect.width, height: entry.contentRect.height });
    });
    sizes.observe(stage);
    return () => sizes.disconnect();
  }, [stage]);
  return size;
}

/** The page never scrolls by a wheel that zooms. */
export function useWheelZoom(stage: HTMLElement | null, controls: ImageControls | undefined) {
  const zoom = useEffectEvent((event: WheelEvent, over: HTMLElement) => {
    event.preventDefault();
    const rate = event.ctrlKey ? PINCH_RATE : WHEEL_RATE;
    controls?.zoom(Math.exp(-event.deltaY * rate), fromCentre(event, over));
  });
  useEffect(() => {
    if (!stage) return;
    const turn = (event: WheelEvent) => zoom(event, stage);
    stage.addEventListener('wheel', turn, { passive: false });
    return () => stage.removeEventListener('wheel', turn);
  }, [stage]);
}

/** Moves the picture with the pointer; to be spread onto the stage. */
export function usePointer(controls: ImageControls | undefined) {
  const [held, setHeld] = useState<{ pointer: Point; view: View }>();
  const letGo = () => setHeld(undefined);
  return {
    'data-grab': !controls || controls.fits ? undefined : held ? 'held' : 'free',
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0 || !controls || controls.fits) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      setHeld({ pointer: { x: event.clientX, y: event.clientY }, view: controls.view });
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (held) controls?.move(held.view, { x: clientX - held.pointer.x, y: clientY - held.pointer.y });
    },
    onPointerUp: letGo,
    onPointerCancel: letGo,
    onDoubleClick(event: MouseEvent<HTMLElement>) {
      if (controls?.fits) controls.showActualSize(fromCentre(event, event.currentTarget));
      else controls?.fit();
    },
  };
}

/** The viewer's keys, from anywhere in the window, unless somebody has a use for one. */
export function useViewerKeys(actions: Record<string, (() => void) | undefined>) {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, metaKey, ctrlKey, target } = event;
    const action = Object.hasOwn(actions, key) ? actions[key] : undefined;
    if (!action || metaKey || ctrlKey || event.defaultPrevented || meantElsewhere(target, null)) return;
    event.preventDefault();
    action();
  });
  useEffect(() => {
    const hear = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, []);
}

function fromCentre({ clientX, clientY }: { clientX: number; clientY: number }, stage: HTMLElement): Point {
  const { left, top, width, height } = stage.getBoundingClientRect();
  return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
}

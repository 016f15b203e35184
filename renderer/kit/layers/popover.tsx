import {
  type AnimationEvent,
  type ReactNode,
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { motionAllowed } from '../look/motion.ts';
import { giveFocusBack } from './focus.ts';
import { keepInside } from './keep-inside.ts';
import { firstChoice, pointInMenu, pressInMenu } from './menu-keys.ts';
import styles from './popover.module.css';
import { useEscape } from './use-escape.ts';

interface PopoverProps {
  /** A panel points at its trigger with an arrow; a menu holds choices: elements with the menu item roles. */
  kind?: 'popover' | 'menu';
  /** The layer stands above the trigger instead of below. */
  above?: boolean;
  /** The layer's name for assistive technology. */
  label: string;
  className?: string;
  trigger: (state: { open: boolean; toggle: () => void }) => ReactNode;
  children: (close: () => void, setLocked: SetLocked) => ReactNode;
  /** Opens the layer whenever it changes to something that counts as true: a counter, as a rule. */
  openOn?: unknown;
}

/** While locked, only the content can close the layer; it may have another name meanwhile. */
export type SetLocked = (locked: boolean, label?: string) => void;

type Phase = 'closed' | 'open' | 'leaving';

/** Hangs a menu or a small panel from its trigger. The focus goes in when it opens, and back when it closes. */
export function Popover(props: PopoverProps) {
  const { kind = 'popover', above = false, label, className, trigger, children, openOn } = props;
  const [phase, setPhase] = useState<Phase>('closed');
  const [lock, setLock] = useState<{ label?: string }>();
  const anchor = useRef<HTMLSpanElement>(null);
  const layer = useRef<HTMLDivElement>(null);
  const cameFrom = useRef<Element>(null);

  const open = phase === 'open';
  const locked = lock !== undefined;

  /** Content may lock from an effect that depends on this. */
  const setLocked = useCallback<SetLocked>((isLocked, label) => {
    setLock((last) => (isLocked ? (last && last.label === label ? last : { label }) : undefined));
  }, []);

  function show() {
    if (!open) cameFrom.current = document.activeElement;
    setPhase('open');
  }

  function leave() {
    setLock(undefined);
    if (open) setPhase(motionAllowed() ? 'leaving' : 'closed');
  }

  function close() {
    // Now, not once the layer is gone: a sheet that this choice opens gives the focus back to where it then is.
    if (open && layer.current) giveFocusBack(layer.current, cameFrom.current);
    leave();
  }

  function toggle() {
    if (!open) show();
    else if (!locked) close();
  }

  const showNow = useEffectEvent(show);
  useEffect(() => {
    if (openOn) showNow();
  }, [openOn]);

  useEscape(open, () => {
    if (!locked) close();
  });
  usePressOutside(open && !locked, anchor, leave);

  useLayoutEffect(() => {
    if (!open || !layer.current || layer.current.contains(document.activeElement)) return;
    const byKeyboard = document.activeElement?.matches(':focus-visible');
    const first = kind === 'menu' && byKeyboard ? firstChoice(layer.current) : undefined;
    (first ?? layer.current).focus({ preventScroll: true });
  }, [open, kind]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a lock changes what the layer holds
  useLayoutEffect(() => {
    if (open && layer.current) return keepInside(layer.current);
  }, [open, locked]);

  function ended(event: AnimationEvent) {
    if (phase === 'leaving' && event.target === event.currentTarget) setPhase('closed');
  }

  const panel = locked ? { role: 'alertdialog', 'aria-modal': true } : { role: 'dialog' };
  const semantics = { 'aria-label': lock?.label ?? label, ...(kind === 'menu' ? { role: 'menu' } : panel) };

  return (
    <span ref={anchor} className={styles.anchor}>
      {trigger({ open, toggle })}
      {phase !== 'closed' && (
        <div
          {...semantics}
          ref={layer}
          className={className ? `${styles.layer} ${className}` : styles.layer}
          data-raised
          data-kind={kind}
          data-above={above || undefined}
          data-leaving={phase === 'leaving' || undefined}
          tabIndex={-1}
          onAnimationEnd={ended}
          {...(kind === 'menu' && {
            onKeyDown: (event) => pressInMenu(event.currentTarget, event.nativeEvent, close),
            onPointerMove: (event) => pointInMenu(event.nativeEvent),
          })}
        >
          {children(close, setLocked)}
        </div>
      )}
    </span>
  );
}

function usePressOutside(watching: boolean, anchor: { current: Element | null }, close: () => void) {
  const closeNow = useEffectEvent(close);
  useEffect(() => {
    if (!watching) return;
    const press = ({ target }: MouseEvent) => {
      if (!(target instanceof Element) || anchor.current?.contains(target)) return;
      // A sheet that the layer itself opened stands at the end of the page, over everything.
      const sheet = target.closest('[aria-modal="true"]');
      if (sheet && !sheet.contains(anchor.current)) return;
      closeNow();
    };
    window.addEventListener('mousedown', press, { capture: true });
    return () => window.removeEventListener('mousedown', press, { capture: true });
  }, [watching, anchor]);
}

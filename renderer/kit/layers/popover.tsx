import {
  type AnimationEvent,
  type CSSProperties,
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
import { belongsAbove, keepInside } from './keep-inside.ts';
import { firstChoice, pointInMenu, pressInMenu } from './menu-keys.ts';
import styles from './popover.module.css';
import { useEscape } from './use-escape.ts';
import { usePressOutside } from './use-press-outside.ts';

interface PopoverProps {
  /** A panel points at its trigger with an arrow; a menu holds choices: elements with the menu item roles. */
  kind?: 'popover' | 'menu';
  /** The layer stands above the trigger, and not only where there is no room below. */
  above?: boolean;
  /** The layer's name for assistive technology. */
  label: string;
  className?: string;
  trigger: (state: { open: boolean; toggle: () => void }) => ReactNode;
  children: (close: () => void, setLocked: SetLocked) => ReactNode;
  /** Opens the layer whenever it changes to something that counts as true: a counter, as a rule. */
  openOn?: unknown;
  /** For who has to know that the layer goes, whatever closed it. */
  onClose?: () => void;
  /** For a layer wider than the pane of its trigger: where in the window it stands, given where the trigger is. */
  place?: (trigger: DOMRect) => CSSProperties;
}

/** While locked, only the content can close the layer; it may have another name meanwhile. */
export type SetLocked = (locked: boolean, label?: string) => void;

type Phase = 'closed' | 'open' | 'leaving';

const IN_WINDOW: CSSProperties = { position: 'fixed', top: 'auto', right: 'auto', overflowY: 'auto' };

/** Hangs a menu or a small panel from its trigger. The focus goes in when it opens, and back when it closes. */
export function Popover(props: PopoverProps) {
  const {
    kind = 'popover',
    above = false,
    label,
    className,
    trigger,
    children,
    openOn,
    onClose,
    place,
  } = props;
  const [phase, setPhase] = useState<Phase>('closed');
  const [lock, setLock] = useState<{ label?: string }>();
  const [placed, setPlaced] = useState<CSSProperties>();
  const [flipped, setFlipped] = useState(false);
  const anchor = useRef<HTMLSpanElement>(null);
  const layer = useRef<HTMLDivElement>(null);
  const cameFrom = useRef<Element>(null);

  const open = phase === 'open';
  const locked = lock !== undefined;

  /** Content may lock from an effect that depends on this: a layout effect, so that no key comes before the lock. */
  const setLocked = useCallback<SetLocked>((isLocked, label) => {
    setLock((last) => (isLocked ? (last && last.label === label ? last : { label }) : undefined));
  }, []);

  function show() {
    if (!open) {
      cameFrom.current = document.activeElement;
      setFlipped(false);
    }
    if (place && anchor.current)
      setPlaced({ ...IN_WINDOW, ...place(anchor.current.getBoundingClientRect()) });
    setPhase('open');
  }

  function leave() {
    setLock(undefined);
    if (open) onClose?.();
    // Content that waited for something may call this when the layer is long gone.
    const next = motionAllowed() ? 'leaving' : 'closed';
    setPhase((now) => (now === 'open' ? next : now));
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
  const leaveNow = useEffectEvent(leave);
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

  useLayoutEffect(() => {
    if (open && !above && !placed && layer.current && anchor.current)
      setFlipped(belongsAbove(layer.current, anchor.current));
  }, [open, above, placed]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a lock changes what the layer holds, a flip its place
  useLayoutEffect(() => {
    if (!open || !layer.current) return;
    if (!placed) return keepInside(layer.current);
    // Its place was worked out for the window as it was.
    const resized = () => leaveNow();
    window.addEventListener('resize', resized);
    return () => window.removeEventListener('resize', resized);
  }, [open, locked, placed, flipped]);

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
          style={placed}
          data-raised
          data-kind={kind}
          data-above={above || flipped || undefined}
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

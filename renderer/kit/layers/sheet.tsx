import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { leaveAsCopy, SHEET_EXIT_MS } from '../look/motion.ts';
import { useModal } from './modal.ts';
import styles from './sheet.module.css';
import { useEscape } from './use-escape.ts';

interface SheetProps extends ComponentProps<'div'> {
  role: 'dialog' | 'alertdialog';
  close: () => void;
  children: ReactNode;
}

/** A modal panel over everything in the window. Escape and a press beside it close it. */
export function Sheet({ role, close, className, ...panel }: SheetProps) {
  const layer = useRef<HTMLDivElement>(null);
  useModal(layer);
  useEscape(true, close);
  useExitAsCopy(layer);

  const modal = { role, 'aria-modal': true };
  return createPortal(
    <div ref={layer} className={styles.layer}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Escape does the same from the keyboard */}
      <div className={styles.veil} onMouseDown={close} />
      <div
        {...panel}
        {...modal}
        data-raised
        className={className ? `${styles.sheet} ${className}` : styles.sheet}
      />
    </div>,
    document.body,
  );
}

export function SheetButtons({ children }: { children: ReactNode }) {
  return (
    <div className={styles.foot}>
      <div className={styles.buttons}>{children}</div>
    </div>
  );
}

function useExitAsCopy(layer: { current: HTMLElement | null }) {
  const mounted = useRef(false);
  useLayoutEffect(() => {
    const element = layer.current;
    mounted.current = true;
    return () => {
      mounted.current = false;
      // React may only be trying whether the sheet can come back, as it does in development.
      queueMicrotask(() => {
        if (element && !mounted.current) leaveAsCopy(element, SHEET_EXIT_MS);
      });
    };
  }, [layer]);
}

import { type DOMAttributes, type DragEvent, type ReactNode, useState } from 'react';
import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import type { FileTaker } from './attach-controller.ts';
import styles from './drop-overlay.module.css';

export interface AttachDrop {
  /** For the view's element, which must be positioned to hold the overlay. */
  handlers: Pick<DOMAttributes<HTMLElement>, 'onDragOver' | 'onDragLeave' | 'onDrop'>;
  overlay: ReactNode;
}

const MIB = 1024 * 1024;

const bringsFiles = (event: DragEvent) => event.dataTransfer.types.includes('Files');

export function useAttachDrop(attach: FileTaker, enabled: boolean, target = 'message'): AttachDrop {
  const [dragging, setDragging] = useState(false);
  if (!enabled && dragging) setDragging(false);
  if (!enabled) return { handlers: {}, overlay: null };

  return {
    handlers: {
      onDragOver(event) {
        if (!bringsFiles(event)) return;
        event.preventDefault();
        setDragging(true);
      },
      onDragLeave({ currentTarget, relatedTarget }) {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setDragging(false);
      },
      onDrop(event) {
        if (!bringsFiles(event)) return;
        event.preventDefault();
        setDragging(false);
        attach.add([...event.dataTransfer.files]);
      },
    },
    overlay: dragging && (
      <div className={styles.overlay} aria-hidden="true">
        <Icon name="plus" />
        <strong>{`Drop to attach to this ${target}`}</strong>
        <span>{`Up to ${attach.max ?? MAX_AGENT_FILES} files, ${Math.round(attach.maxBytes / MIB)} MB each`}</span>
      </div>
    ),
  };
}

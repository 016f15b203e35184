import { type DOMAttributes, type DragEvent, useState } from 'react';

interface FileDrop {
  /** Files are over the element. */
  isOver: boolean;
  /** For the element that takes them. */
  handlers: Pick<DOMAttributes<HTMLElement>, 'onDragOver' | 'onDragLeave' | 'onDrop'>;
}

const bringsFiles = (event: DragEvent) => event.dataTransfer.types.includes('Files');

/** Takes files that are dropped from other applications, and lets every other drag pass. */
export function useFileDrop(onDrop: (files: File[]) => void, enabled = true): FileDrop {
  const [isOver, setIsOver] = useState(false);
  if (!enabled && isOver) setIsOver(false);
  if (!enabled) return { isOver: false, handlers: {} };
  return {
    isOver,
    handlers: {
      onDragOver(event) {
        if (!bringsFiles(event)) return;
        event.preventDefault();
        setIsOver(true);
      },
      onDragLeave({ currentTarget, relatedTarget }) {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setIsOver(false);
      },
      onDrop(event) {
        if (!bringsFiles(event)) return;
        event.preventDefault();
        setIsOver(false);
        onDrop([...event.dataTransfer.files]);
      },
    },
  };
}

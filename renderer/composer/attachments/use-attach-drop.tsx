import type { ReactNode } from 'react';
import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';
import { DropOverlay } from '../../kit/attachments/drop-overlay.tsx';
import { useFileDrop } from '../../kit/attachments/use-file-drop.ts';
import type { FileTaker } from './attach-controller.ts';

export interface AttachDrop {
  /** For the view's element, which must be positioned to hold the overlay. */
  handlers: ReturnType<typeof useFileDrop>['handlers'];
  overlay: ReactNode;
}

const MIB = 1024 * 1024;

export function useAttachDrop(attach: FileTaker, enabled: boolean, target = 'message'): AttachDrop {
  const { isOver, handlers } = useFileDrop(attach.add, enabled && !attach.sending);
  return {
    handlers,
    overlay: isOver && (
      <DropOverlay
        title={`Drop to attach to this ${target}`}
        limits={`Up to ${attach.max ?? MAX_AGENT_FILES} files, ${Math.round(attach.maxBytes / MIB)} MB each`}
      />
    ),
  };
}

import type { ReactNode } from 'react';
import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';
import { DropOverlay } from '../../kit/attachments/drop-overlay.tsx';
import { useFileDrop } from '../../kit/attachments/use-file-drop.ts';
import { t } from '../../kit/translator.ts';
import type { FileTaker } from './attach-controller.ts';

export interface AttachDrop {
  /** For the view's element, which must be positioned to hold the overlay. */
  handlers: ReturnType<typeof useFileDrop>['handlers'];
  overlay: ReactNode;
}

const MIB = 1024 * 1024;

/** Says what the files would be attached to. */
type DropTitle = 'files.attach.drop' | 'files.attach.drop-todo' | 'files.attach.drop-session';

export function useAttachDrop(
  attach: FileTaker,
  enabled: boolean,
  title: DropTitle = 'files.attach.drop',
): AttachDrop {
  const { isOver, handlers } = useFileDrop(attach.add, enabled && !attach.sending);
  return {
    handlers,
    overlay: isOver && (
      <DropOverlay
        title={t(title)}
        limits={t('files.attach.drop-limits', {
          max: attach.max ?? MAX_AGENT_FILES,
          size: Math.round(attach.maxBytes / MIB),
        })}
      />
    ),
  };
}

import type { ReactNode } from 'react';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import type { Back } from '../../kit/detail-head/way-back.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { t } from '../../kit/translator.ts';

/** How a file that stands beside something else, or in its place, is left. */
export interface FileEdge {
  back?: Back;
  onClose?: () => void;
  /** Shows the file in its own section. */
  onExpand?: () => void;
}

interface PaneNoticeProps {
  edge?: FileEdge;
  children: ReactNode;
}

/** Stands for a file that can't be shown. */
export function PaneNotice({ edge = {}, children }: PaneNoticeProps) {
  const { back, onClose } = edge;
  return (
    <section>
      <Toolbar
        actions={onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
      >
        {back && <ThreadBack back={back} />}
      </Toolbar>
      {children}
    </section>
  );
}

export function DeletedFile({ edge }: Pick<PaneNoticeProps, 'edge'>) {
  return (
    <PaneNotice edge={edge}>
      <Empty title={t('files.deleted-title')}>{t('files.deleted-body')}</Empty>
    </PaneNotice>
  );
}

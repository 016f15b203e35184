import { useRef } from 'react';
import { typeName } from '../../../main/conversation/files/file-kinds.ts';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { AskNorivaSplitButton } from '../../composer/ask/ask-noriva-split-button.tsx';
import { useItemRecipients } from '../../composer/recipients/use-item-recipients.ts';
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { DetailActions } from '../../kit/detail-head/detail-actions.tsx';
import { ShareButton } from '../../kit/detail-head/share-button.tsx';
import { type FileCommands, useCanShare, usePreviewable } from '../../kit/files/file-commands.ts';
import { below } from '../../kit/menus/use-menu.ts';
import { t } from '../../kit/translator.ts';
import { revealLabel } from '../../viewers/external-preview.tsx';
import { type FileOpeners, fileTarget } from '../file-openers.ts';
import styles from './file-actions.module.css';

export interface FileActionsProps extends Pick<FileOpeners, 'onAsk' | 'onSendTo'> {
  file: LibraryFile;
  quickLook: boolean | undefined;
  commands: FileCommands;
  /** Opens the file's menu under the button. Where there was no room for them, the ways to open it are in there too. */
  onMore?: (under: Element, withWays: boolean) => void;
}

/** What can be done with a file, at the end of its toolbar. */
export function FileActions({ file, quickLook, commands, onAsk, onSendTo, onMore }: FileActionsProps) {
  const previewable = usePreviewable(typeName(file), quickLook);
  const canShare = useCanShare();
  const target = fileTarget(file);
  const ways = useRef<HTMLSpanElement>(null);

  return (
    <DetailActions
      specific={
        <>
          {previewable !== undefined && (
            <Button size="toolbar" onClick={previewable ? commands.preview : commands.open}>
              {t(previewable ? 'files.preview' : 'files.open')}
            </Button>
          )}
          <span ref={ways} className={styles.ways} data-in-menu={onMore && true}>
            {previewable && (
              <IconButton icon="openOutside" label={t('files.open-default')} onClick={commands.open} />
            )}
            <IconButton icon="files" label={revealLabel(quickLook)} onClick={commands.reveal} />
          </span>
        </>
      }
      ask={
        <AskNorivaSplitButton
          item={target}
          choices={useItemRecipients()}
          rememberChoice={false}
          onAsk={() => onAsk(target)}
          onSendTo={(pick) => onSendTo([target], pick)}
        />
      }
      share={
        <ShareButton
          disabledReason={canShare ? undefined : t('files.sharing-unavailable')}
          onClick={({ currentTarget }) => commands.share(below(currentTarget))}
        />
      }
      more={
        onMore && (
          <IconButton
            icon="menuDots"
            label={t('files.more')}
            opens="menu"
            onClick={({ currentTarget }) => onMore(currentTarget, !ways.current?.checkVisibility())}
          />
        )
      }
    />
  );
}

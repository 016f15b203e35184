import { outputKind } from '../../main/conversation/files/conversation-files.ts';
import type { FileReference } from '../../main/conversation/message/handed-context.ts';
import { useApi } from '../kit/api.tsx';
import { useAsync } from '../kit/data/use-cached.ts';
import { joinGroups } from '../kit/menus/menu-items.ts';
import { useMenu } from '../kit/menus/use-menu.ts';
import { t } from '../kit/translator.ts';
import { FileTile } from './file-tile.tsx';

/** What came of copying an image. */
export interface CopyNote {
  text: string;
  failed: boolean;
}

interface SavedFileProps {
  file: FileReference;
  ofSession: boolean;
  onRemove?: () => void;
  onCopied: (note: CopyNote) => void;
}

export function SavedFile({ file, ofSession, onRemove, onCopied }: SavedFileProps) {
  const { files } = useApi();
  const openMenu = useMenu();
  const isImage = outputKind(file) === 'image';
  const read = async () => (isImage ? files.thumbnail(file.id) : null);
  const picture = useAsync(read, `todo-file:${file.id}:${isImage}`).data ?? undefined;

  async function copyImage() {
    const copied = await files.copyImage(file.id).catch(() => undefined);
    const key = copied ? 'image-copied' : copied === false ? 'copy-image-unsupported' : 'copy-image-failed';
    onCopied({ text: t(`todos.${key}`), failed: !copied });
  }

  const items = joinGroups([
    [
      ...(isImage ? [{ id: 'copy', label: t('todos.copy-image') }] : []),
      ...(ofSession ? [{ id: 'download', label: t('menu.ctx.download') }] : []),
    ],
    ofSession && onRemove ? [{ id: 'remove', label: t('sessions.attachments.remove') }] : [],
  ]);

  function choose(id: string) {
    if (id === 'copy') copyImage();
    else if (id === 'remove') onRemove?.();
    else files.download([file.id]).catch(() => {});
  }

  return (
    <FileTile
      file={file}
      picture={picture}
      label={t('files.attach.open', { name: file.name })}
      onPress={() => files.preview(file.id).catch(() => {})}
      onRemove={onRemove}
      onMenu={items.length > 0 ? () => openMenu({ currentTarget: null }, items, choose) : undefined}
    />
  );
}

import { useApi } from '../kit/api.tsx';
import { Spinner } from '../kit/feedback/spinner.tsx';
import { Icon } from '../kit/icons/icon.tsx';
import { t } from '../kit/translator.ts';
import { FileTile } from './file-tile.tsx';
import { retryUpload, type Upload } from './uploads.ts';

interface FileOnItsWayProps {
  holder: string;
  upload: Upload;
  onRemove?: () => void;
}

const MARKS = {
  uploading: <Spinner />,
  uploaded: undefined,
  failed: <Icon name="retry" />,
  offline: <Icon name="cloudOff" />,
};

export function FileOnItsWay({ holder, upload, onRemove }: FileOnItsWayProps) {
  const api = useApi();
  const { id, name, thumb, status } = upload;
  const failed = status === 'failed';
  return (
    <FileTile
      file={upload}
      picture={thumb}
      mark={MARKS[status]}
      meta={status === 'uploading' ? t('files.attach.uploading') : undefined}
      label={failed ? t('files.attach.retry', { name }) : name}
      onPress={failed ? () => retryUpload(api, holder, id) : undefined}
      onRemove={onRemove}
    />
  );
}

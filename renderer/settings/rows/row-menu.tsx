import { t } from '../../kit/translator.ts';
import { MoreMenu } from './more-menu.tsx';

interface RowMenuProps {
  /** What the row is about. */
  label: string;
  onEdit?: () => void;
  onRemove: () => void;
  removeLabel?: string;
}

/** The menu of a row that can be changed where it stands, and removed. */
export function RowMenu({ label, onEdit, onRemove, removeLabel = t('common.remove') }: RowMenuProps) {
  return (
    <MoreMenu
      name={label}
      items={[
        onEdit && { label: t('common.edit'), onPick: onEdit },
        { label: removeLabel, onPick: onRemove },
      ]}
    />
  );
}

import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { Icon } from '../icons/icon.tsx';
import { fileKindOf, KIND_ICON } from './file-kind.ts';

interface FileKindIconProps {
  file: Pick<LibraryFile, 'name' | 'storedName' | 'mimeType'>;
  className?: string;
}

export function FileKindIcon({ file, className }: FileKindIconProps) {
  return <Icon name={KIND_ICON[fileKindOf(file)]} className={className} />;
}

/*
 * Turns the file ids in a proposal's source into pills, in their given order. `carriedFiles`
 * answers undefined instead of an empty element, so whoever places the pills can leave out their
 * wrapper.
 */
import type { TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import { useFileList } from '../../../kit/data/library-lists.ts';
import { FileKindIcon } from '../../../kit/files/file-kind-icon.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { Pill, Pills } from './pill.tsx';

/** The files that go along to the product AI. Without any, the library isn't read. */
export function carriedFiles({ by, source: { files = [] } }: TodoProposal) {
  // The library hook sits in `FilePills`, so deciding here whether to create that element also
  // decides whether the hook runs.
  return by === 'noriva' && files.length > 0 ? <FilePills ids={files} /> : undefined;
}

function FilePills({ ids }: { ids: readonly string[] }) {
  const { data: files } = useFileList();
  return (
    <Pills>
      {ids.map((id) => {
        // While the list hasn't arrived, or when it lacks this id, the pill still stands, with a
        // general icon and name.
        const file = files?.find((each) => each.id === id);
        const mark = file ? <FileKindIcon file={file} /> : <Icon name="fileDefault" />;
        return <Pill key={id} mark={mark} name={file?.name ?? t('proposals.file')} />;
      })}
    </Pills>
  );
}

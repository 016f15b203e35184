/*
 * Shows a file's thumbnail where its kind has one, and otherwise an icon of the kind. The icon
 * also holds the place until a thumbnail arrives: Picture has it observed, and the first sight of
 * it sets off the request.
 */
import { useEffect, useState } from 'react';
import { hasThumbnail, typeName } from '../../../main/conversation/files/file-kinds.ts';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { useApi } from '../../kit/api.tsx';
import { useAnswer } from '../../kit/data/use-answer.ts';
import { FileKindIcon } from '../../kit/files/file-kind-icon.tsx';
import styles from './file-thumb.module.css';

interface FileThumbProps {
  file: LibraryFile;
  size: 'row' | 'tile';
}

/** What a file looks like, or the picture of its kind. */
export function FileThumb({ file, size }: FileThumbProps) {
  // Used as the key, this starts Picture afresh when the file changes. Its request is keyed by
  // isSeen alone, which a new version of the file wouldn't alter.
  const version = [file.id, file.updatedAt, file.size].join(':');
  return (
    <span className={styles.thumb} data-size={size}>
      {hasThumbnail(typeName(file), file.mimeType) ? (
        <Picture key={version} file={file} />
      ) : (
        <FileKindIcon file={file} />
      )}
    </span>
  );
}

/** Drawing one costs a download: it is asked for only once its place is seen. */
function Picture({ file }: Pick<FileThumbProps, 'file'>) {
  const { files } = useApi();
  const [place, setPlace] = useState<Element | null>(null);
  const isSeen = useSeen(place);
  // Before the place is seen the answer is null, so being ready isn't enough below: there has to
  // be a result too.
  const picture = useAnswer(async () => (isSeen ? files.thumbnail(file.id) : null), String(isSeen));
  if (picture.status === 'ready' && picture.result)
    return <img src={picture.result} alt="" draggable={false} />;
  return (
    <span ref={setPlace} className={styles.kind}>
      <FileKindIcon file={file} />
    </span>
  );
}

function useSeen(place: Element | null): boolean {
  const [isSeen, setIsSeen] = useState(false);
  useEffect(() => {
    // Once seen, a place stays seen: the cleanup disconnects the observer, and this line keeps
    // another from being set up.
    if (!place || isSeen) return;
    const watch = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) setIsSeen(true);
    });
    watch.observe(place);
    return () => watch.disconnect();
  }, [place, isSeen]);
  return isSeen;
}

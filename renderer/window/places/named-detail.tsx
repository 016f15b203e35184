/*
 * Shows an item by its icon and name alone. The edge decides the head: a tab has none, and
 * elsewhere there is a close button or a way back, depending on which of the two the edge carries.
 * The icon is chosen by the target's key, and the name is the same one its tab would show.
 */
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import { t } from '../../kit/translator.ts';
import type { DetailTarget } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import styles from './named-detail.module.css';
import type { Place } from './place.ts';
import { BesideName } from './place-names.tsx';

interface NamedDetailProps {
  place: Place;
  target: DetailTarget;
  edge: DetailEdge;
}

/** An item that has no screen yet: its place says which one it is. */
export function NamedDetail({ place, target, edge }: NamedDetailProps) {
  // From edgeOf, the right side brings onClose and no back, and the middle brings back only if
  // there is a page to return to; in a tab neither is set.
  const { inTab, back, onClose } = edge;
  return (
    <section className={styles.body}>
      {!inTab && (
        <Toolbar
          actions={onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
        >
          {back && <ThreadBack back={back} />}
        </Toolbar>
      )}
      <SectionStart icon={'todo' in target ? 'todos' : 'session' in target ? 'sessions' : 'files'}>
        <BesideName target={target} view={place.navigation.page.view} lists={place.lists} />
      </SectionStart>
    </section>
  );
}

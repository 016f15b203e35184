import { showCard } from '../../conversation/card-anchors.ts';
import { ParentLine, ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { aboutBack, type Back, backTo } from '../../kit/detail-head/way-back.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './top-bar.module.css';
import type { ConversationTopProps, TopValues } from './top-inputs.ts';

/** The title over one line: where the conversation came from, then where it runs. */
export function TopTitle(props: ConversationTopProps) {
  const { top = {}, companion, parent } = props;
  const { title } = top;
  const back = companion?.inTab ? undefined : wayBack(props);
  const where = !companion && title && <WhereLine {...top} dotted={back !== undefined} />;

  if (back && companion)
    return <ThreadBack back={back} title={title} where={top.subtitle} folder={top.folder} />;
  if (back) return <ThreadBack back={back} title={title} after={where} />;
  if (parent) return <ParentLine parent={parent} title={title} after={where} />;
  return (
    <div className={styles.title}>
      {title && !companion?.inTab && <h2 title={title}>{title}</h2>}
      {companion ? <FromNoriva anchor={companion.anchor} /> : where}
    </div>
  );
}

function wayBack({ companion, origin, fromTodo }: ConversationTopProps): Back | undefined {
  const about = companion ? companion.about : !origin && fromTodo;
  if (about) return aboutBack(about);
  return origin && backTo(origin.label, origin.onBack);
}

/** `dotted` after words that end without a mark of their own. */
function WhereLine({ subtitle, folder, where, dotted }: TopValues & { dotted: boolean }) {
  if (!subtitle && !folder) return null;
  return (
    <div className={styles.where} title={where} data-dotted={dotted || undefined}>
      {subtitle && <span className={styles.cut}>{subtitle}</span>}
      {subtitle && folder && <span> · </span>}
      {folder}
    </div>
  );
}

function FromNoriva({ anchor }: { anchor: string }) {
  return (
    <button
      type="button"
      className={styles.quiet}
      title={t('agent.show-in-noriva')}
      onClick={() => showCard(anchor)}
    >
      <Icon name="norivaRing" />
      <span className={styles.cut}>{t('agent.from-noriva')}</span>
    </button>
  );
}

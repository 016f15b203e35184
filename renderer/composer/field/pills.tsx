/** The pills of a draft's recipients and of what it carries. */
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { fileKindOf, KIND_ICON } from '../../kit/files/file-kind.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { fullName } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { type CarriedItem, pickedId, stripOf } from '../draft/carried-item.ts';
import { mentionPillId } from '../draft/pill-marks.ts';
import { addPick, addToStrip, removePicks } from '../draft/strip-store.ts';
import { type Recipient, recipientKey } from '../recipients/recipient.ts';
import { removeRecipient, restoreRecipient } from '../recipients/recipient-store.ts';
import type { InlinePill } from './inline-pill.ts';
import styles from './pills.module.css';

/**
 * The id is made from the recipient's key just as in `pillIdOf`, so it agrees with the mark in the
 * text. With `onClick` the label is a button outside the tab order, and its mouse press is
 * cancelled so that the field keeps the focus. Without it, the label is a plain span.
 */
export function mentionPill(
  draftKey: string,
  recipient: Recipient,
  { onClick }: { onClick?: () => void } = {},
): InlinePill {
  const id = mentionPillId(recipientKey(recipient));
  const given = recipient.kind === 'new' ? recipient.name : fullName(recipient.provider, recipient.title);
  const name = given.startsWith('@') ? given : `@${given}`;
  const title = recipient.kind === 'computer' ? `${name} · ${recipient.session.folder}` : name;
  const words = (
    <>
      <AgentMark provider={recipient.provider} size="xs" />
      <span className={styles.name}>{name}</span>
    </>
  );
  return {
    id,
    key: id,
    label: name,
    content: onClick ? (
      <button
        type="button"
        className={styles.label}
        title={title}
        tabIndex={-1}
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClick}
      >
        {words}
      </button>
    ) : (
      <span className={styles.label} title={title}>
        {words}
      </span>
    ),
    remove: () => removeRecipient(draftKey, recipient),
    restore: () => restoreRecipient(draftKey, recipient),
    removeLabel: t('chat.remove', { title: name }),
  };
}

interface ItemPillParts extends Pick<InlinePill, 'id' | 'remove' | 'restore'> {
  icon: PictureName;
  /** Stands in the icon's place. */
  thumb?: string;
  title: string;
  /**
   * When false, only the remove label is left out; `remove` and `restore` are still handed on.
   */
  removable?: boolean;
}

export function itemPill({
  id,
  icon,
  thumb,
  title,
  remove,
  restore,
  removable = true,
}: ItemPillParts): InlinePill {
  // A mention's key is its bare id. The prefix here keeps the keys apart even where an item and a
  // mention have equal ids.
  return {
    id,
    key: `item:${id}`,
    label: title,
    content: (
      <span className={styles.label} title={title}>
        {thumb ? <img className={styles.thumb} src={thumb} alt="" draggable={false} /> : <Icon name={icon} />}
        <span className={styles.name}>{title}</span>
      </span>
    ),
    remove,
    restore,
    removeLabel: removable ? t('chat.remove', { title }) : undefined,
  };
}

/**
 * The caller's `remove` gets only the id, but `restore` puts the item itself back into the draft's
 * strip, as it was when the pill was made. `ComposerField` passes false for `removable` while
 * attachments are being sent.
 */
export function stripPill(
  draftKey: string,
  item: CarriedItem,
  remove: (id: string) => void,
  removable = true,
): InlinePill {
  return itemPill({
    id: item.id,
    icon: chipIcon(item),
    thumb: 'thumb' in item ? item.thumb : undefined,
    title: item.name,
    remove: () => remove(item.id),
    restore: () => addToStrip(draftKey, [item]),
    removable,
  });
}

/** The pill of an item that the draft asks about. */
export function pickPill(draftKey: string, pick: AskItem): InlinePill {
  const id = pickedId(pick);
  const carried = stripOf(pick);
  // A pick for which `stripOf` gives nothing gets the clock; any other has the icon of its strip
  // item.
  return itemPill({
    id,
    icon: carried ? chipIcon(carried) : 'clock',
    title: pick.title,
    // Compares ids, not objects, so an equal pick held as another object matches too.
    remove: () => removePicks(draftKey, (other) => pickedId(other) === id),
    restore: () => addPick(draftKey, pick),
  });
}

export function chipIcon(item: CarriedItem): PictureName {
  if (item.kind === 'session') return 'sessions';
  if (item.kind === 'todo') return 'todos';
  return KIND_ICON[fileKindOf({ name: item.name, mimeType: item.mime })];
}

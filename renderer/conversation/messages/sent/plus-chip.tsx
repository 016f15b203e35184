import { use, useEffect, useState } from 'react';
import type { ItemReference } from '../../../../main/conversation/message/item-reference.ts';
import { useApi } from '../../../kit/api.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { keyOf } from '../../../kit/references/ask-gone.ts';
import { referenceCaption } from '../../../kit/references/captions.ts';
import { OpenReferenceContext } from '../../../kit/references/open-reference.ts';
import { referenceName } from '../../../kit/references/reference-names.ts';
import { useGone } from '../../../kit/references/use-gone.ts';
import { t } from '../../../kit/translator.ts';
import styles from './chips.module.css';

const CHIP_ICONS = { todo: 'todos', session: 'mic', file: 'files' } as const;
const PILL_ICONS = { todo: 'todos', session: 'sessions', file: 'files' } as const;

interface PlusChipProps {
  reference: ItemReference;
  title?: string;
  /** The item was deleted. */
  gone?: boolean;
  /** It stands inside words. */
  inline?: boolean;
}

/** An item that a message carries. */
export function PlusChip({ reference, title, gone = false, inline = false }: PlusChipProps) {
  const open = use(OpenReferenceContext);
  const name = useName(reference, title);
  const { kind, id } = reference;
  return (
    <button
      type="button"
      className={styles.chip}
      title={name}
      data-inline={inline || undefined}
      data-gone={gone || undefined}
      disabled={!open || gone}
      onClick={() => open?.({ kind, id })}
    >
      <Icon name={(inline ? PILL_ICONS : CHIP_ICONS)[kind]} />
      <span className={styles.name}>{name}</span>
      {gone && <span className={styles.tag}>{t('source.deleted')}</span>}
    </button>
  );
}

export function ItemPill({ reference, title }: Pick<PlusChipProps, 'reference' | 'title'>) {
  const isGone = useGone([reference]);
  return <PlusChip inline reference={reference} title={title} gone={isGone(reference)} />;
}

function useName({ kind, id }: ItemReference, title: string | undefined): string {
  const api = useApi();
  const [read, setRead] = useState<{ of: string; name: string }>();
  useEffect(() => {
    if (title) return;
    let wanted = true;
    referenceName(api, { kind, id }).then((name) => wanted && setRead({ of: keyOf({ kind, id }), name }));
    return () => {
      wanted = false;
    };
  }, [api, kind, id, title]);
  return title || (read?.of === keyOf({ kind, id }) ? read.name : referenceCaption({ kind }));
}

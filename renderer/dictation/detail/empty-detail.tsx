/*
 * Fills the detail side while there is no dictation to show, with one text for an empty history
 * and another for nothing selected. Beneath it stand the user's own shortcuts, read from the
 * settings when the component mounts and turned into at most two entries. That part is left out
 * until the settings have come, and stays out if reading them fails, while the rest is drawn
 * regardless.
 */
import { use, useEffect, useState } from 'react';
import { formatKeySpec } from '../../../main/dictation/keys/key-label.ts';
import type { KeySpec } from '../../../main/dictation/trigger-key.ts';
import { useApi } from '../../kit/api.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Kbd } from '../../kit/controls/kbd.tsx';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import { ListTitle } from '../../kit/lists/list-title.tsx';
import { ListHiddenContext } from '../../kit/lists/use-list-selection.ts';
import { isWindows } from '../../kit/platform.ts';
import { t } from '../../kit/translator.ts';
import styles from './empty-detail.module.css';

interface EmptyDetailProps {
  /** There is none to select. */
  isEmpty: boolean;
  onOpenSettings: () => void;
}

export function EmptyDetail({ isEmpty, onOpenSettings }: EmptyDetailProps) {
  // With the list hidden its title is out of sight too, so this toolbar takes it over.
  const listHidden = use(ListHiddenContext);
  return (
    <>
      <Toolbar>{listHidden && <ListTitle title={t('dictation.title')} />}</Toolbar>
      <SectionStart
        icon="mic"
        title={t(isEmpty ? 'dictation.empty.title' : 'dictation.select.title')}
        next={<HowToDictate onOpenSettings={onOpenSettings} />}
      >
        {t(isEmpty ? 'dictation.empty.body' : 'dictation.select.body')}
      </SectionStart>
    </>
  );
}

interface Way {
  keys: string;
  title: string;
  detail: string;
}

/** The user's own keys. */
function HowToDictate({ onOpenSettings }: Pick<EmptyDetailProps, 'onOpenSettings'>) {
  const ways = useWays();
  // No entries can mean that the settings are still being read, that reading them failed, or that
  // neither way has a key.
  if (ways.length === 0) return null;
  return (
    <div className={styles.ways}>
      <dl>
        {ways.map(({ keys, title, detail }) => (
          <div key={title}>
            <dt>
              <Kbd>{keys}</Kbd>
              {title}
            </dt>
            <dd>{detail}</dd>
          </div>
        ))}
      </dl>
      <Button kind="link" onClick={onOpenSettings}>
        {t('dictation.select.change-shortcuts')}
      </Button>
    </div>
  );
}

function useWays(): Way[] {
  const { dictation } = useApi();
  const [ways, setWays] = useState<Way[]>([]);
  useEffect(() => {
    // Cleared by the clean-up below, so that an answer that comes after the component has gone
    // sets nothing.
    let isWanted = true;
    dictation.getSettings().then(
      ({ prefs: { hold, toggle } }) => {
        // Holding comes before hands-free. Each call gives a list of one or none, so a missing key
        // simply drops out when they are spread together.
        if (isWanted) setWays([...wayOf('hold', hold), ...wayOf('handsfree', toggle)]);
      },
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [dictation]);
  return ways;
}

/** How to dictate, in words; none without a key. */
function wayOf(way: 'hold' | 'handsfree', key: KeySpec | null): Way[] {
  if (!key) return [];
  return [
    {
      keys: formatKeySpec(key, isWindows ? 'win32' : 'darwin'),
      title: t(`dictation.settings.shortcuts.${way}`),
      detail: t(`dictation.settings.shortcuts.${way}-detail`),
    },
  ];
}

import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import type { LinePick } from './line-pick.ts';
import styles from './pick-dock.module.css';

/** Says whose lines are being picked, and ends it. */
export function PickDock({ pick: { person, picked }, onDone }: { pick: LinePick; onDone: () => void }) {
  const { isSelf, displayName: name } = person;
  return (
    <fieldset className={styles.dock} aria-label={t('speakers.pick-label')} data-raised>
      <span>{isSelf ? t('speakers.picking-self') : t('speakers.picking', { name })}</span>
      {picked.size > 0 && <strong>+{picked.size}</strong>}
      <Button kind="primary" size="small" onClick={onDone}>
        {t('settings.done')}
      </Button>
    </fieldset>
  );
}

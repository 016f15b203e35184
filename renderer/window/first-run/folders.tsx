import { useEffect, useRef, useState } from 'react';
import type { FolderOffer, ListedFolder } from '../../../main/agents/folders/shared-folder.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './first-run.module.css';
import { NextStep, Row, Rows } from './rows.tsx';

const FOLDER = <Icon name="files" />;

export function Folders({ onDone }: { onDone: () => void }) {
  const { agents } = useApi();
  const { useUsualFolder: shareUsual } = agents;
  const [shared, setShared] = useState<ListedFolder[]>([]);
  const [usual, setUsual] = useState<FolderOffer[]>([]);
  const [unticked, setUnticked] = useState<readonly string[]>([]);
  const [busy, setBusy] = useState(false);
  const isDrawn = useRef(false);
  const offered = usual.filter(({ path }) => !shared.some((folder) => folder.path === path));
  const ticked = offered.filter(({ path }) => !unticked.includes(path));

  useEffect(() => {
    isDrawn.current = true;
    agents.listFolders().then(setShared, () => {});
    agents.usualFolders().then(setUsual, () => {});
    return () => {
      isDrawn.current = false;
    };
  }, [agents]);

  async function add() {
    const folders = await agents.addFolder().catch(() => null);
    if (folders) setShared(folders);
  }

  async function share() {
    setBusy(true);
    for (const { path } of ticked) {
      await shareUsual(path).catch(() => {});
      if (!isDrawn.current) return;
    }
    onDone();
  }

  const toggle = (path: string) =>
    setUnticked(unticked.includes(path) ? unticked.filter((each) => each !== path) : [...unticked, path]);

  return (
    <>
      <section className={styles.folders}>
        <h2>{t('first-run.folders-title')}</h2>
        <p className={styles.note}>{t('first-run.folders-rule')}</p>
        <Rows>
          {shared.map(({ path, label, noriva }) => (
            <Row key={path} mark={FOLDER} title={label} end={<Icon name="check" />}>
              {noriva ? t('first-run.folders-noriva') : path}
            </Row>
          ))}
          {offered.map(({ path, label }) => (
            <Row
              key={path}
              as="label"
              mark={FOLDER}
              title={label}
              end={
                <input
                  type="checkbox"
                  checked={!unticked.includes(path)}
                  disabled={busy}
                  onChange={() => toggle(path)}
                />
              }
            >
              {t('first-run.folders-usual', { path })}
            </Row>
          ))}
          <div className={styles.add}>
            <Button kind="quiet" size="small" onClick={add}>
              <Icon name="plus" />
              {t('agents.folders.add')}
            </Button>
          </div>
        </Rows>
        <p className={styles.note}>{t('agents.folders.note')}</p>
      </section>
      <NextStep>
        <Button kind="primary" size="large" disabled={busy} onClick={share}>
          {t(ticked.length > 0 ? 'first-run.folders-share' : 'first-run.done')}
        </Button>
      </NextStep>
    </>
  );
}

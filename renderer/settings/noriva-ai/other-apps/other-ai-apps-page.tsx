import { useState } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { PushRow } from '../../rows/row.tsx';
import { Note, Rows, Section } from '../../rows/section.tsx';
import { GuideSheet } from './guide-sheet.tsx';
import { DOCS_URL, GUIDES, type Guide } from './guides.ts';
import styles from './other-apps.module.css';

export function OtherAiAppsPage() {
  const { app } = useApi();
  const [open, setOpen] = useState<Guide>();
  return (
    <Section label={t('noriva-ai.other-apps.title')}>
      <Note>{t('other-apps.intro')}</Note>
      <Rows>
        {GUIDES.map((guide) => (
          <PushRow key={guide.id} title={guide.name} detail={guide.subtitle} onOpen={() => setOpen(guide)} />
        ))}
      </Rows>
      <div className={styles.docs}>
        <Button kind="link" size="small" onClick={() => void app.openExternal(DOCS_URL).catch(() => {})}>
          {t('other-apps.full-docs')}
        </Button>
      </div>
      {open && <GuideSheet guide={open} onClose={() => setOpen(undefined)} />}
    </Section>
  );
}

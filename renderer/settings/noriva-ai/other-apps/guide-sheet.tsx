import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { FormSheet } from '../../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../../kit/layers/sheet.tsx';
import { useExpiring } from '../../../kit/page/use-expiring.ts';
import { t } from '../../../kit/translator.ts';
import { type Guide, MCP_URL } from './guides.ts';
import styles from './other-apps.module.css';

interface GuideSheetProps {
  guide: Guide;
  onClose: () => void;
}

export function GuideSheet({ guide, onClose }: GuideSheetProps) {
  const { name, intro, open, steps, pasteUrl, verify } = guide;
  const { app } = useApi();
  const show = (url: string) => () => void app.openExternal(url).catch(() => {});
  return (
    <FormSheet title={name} subtitle={intro} close={onClose}>
      {open && (
        <Button kind="primary" size="large" onClick={show(open.url)}>
          {open.label}
        </Button>
      )}
      <section className={styles.part}>
        <h3>{t('other-apps.steps')}</h3>
        <ol>
          {steps.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
        {pasteUrl && <CopyLine label={t('other-apps.server-url')} text={MCP_URL} />}
      </section>
      {verify && (
        <section className={styles.part}>
          <h3>{t('other-apps.verify')}</h3>
          <CopyLine label={t('other-apps.prompt')} text={verify.prompt} />
          <Button kind="link" size="small" onClick={show(verify.try.url)}>
            {verify.try.label}
          </Button>
        </section>
      )}
      <SheetButtons>
        <Button onClick={onClose}>{t('settings.done')}</Button>
      </SheetButtons>
    </FormSheet>
  );
}

const COPIED_MS = 2000;

function CopyLine({ label, text }: { label: string; text: string }) {
  const [copied, setCopied] = useExpiring<true>(COPIED_MS);

  function copy() {
    navigator.clipboard.writeText(text).then(
      () => setCopied(true),
      () => {},
    );
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: it holds a text and its button, not fields
    <div className={styles.copy} role="group" aria-label={label}>
      <code>{text}</code>
      <Button kind="link" size="small" onClick={copy}>
        {t(copied ? 'other-apps.copied' : 'other-apps.copy')}
      </Button>
    </div>
  );
}

import { t } from '../../kit/translator.ts';
import { useAiDataSharing } from '../../sessions/consent/use-ai-data-sharing.tsx';
import { Row, ToggleRow } from '../rows/row.tsx';
import { Alert, Rows, Section } from '../rows/section.tsx';

/** The account's consent to AI features, as a setting. The switch follows once the user has answered the sheet. */
export function AiDataSharingRow() {
  const { on, failed, reload, ask, sheet } = useAiDataSharing();
  const text = { title: t('settings.ai-data-sharing.title'), detail: t('settings.ai-data-sharing.detail') };
  return (
    <Section label={text.title}>
      <Rows>
        {on === undefined ? <Row {...text} /> : <ToggleRow {...text} checked={on} onChange={ask} />}
      </Rows>
      {failed && <Alert onRetry={reload}>{t('settings.load-failed')}</Alert>}
      {sheet}
    </Section>
  );
}

import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import { t } from '../../kit/translator.ts';

/** The main chat before its first word: where everybody begins, so it says what this is and where to read more. */
export function MainChatStart() {
  const { general } = useApi();
  return (
    <SectionStart
      icon="norivaRing"
      title={t('first-run.intro-title')}
      next={
        <Button onClick={() => void general.openHelp('guide').catch(() => {})}>
          {t('settings.help.guide')}
        </Button>
      }
    >
      {t('first-run.library-body')}
    </SectionStart>
  );
}

import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { Step } from '../stage/step.tsx';
import { NextStep, Row, Rows } from './rows.tsx';

interface IntroProps {
  ready: boolean;
  meetings: boolean;
  onNext: () => void;
}

export function Intro({ ready, meetings, onNext }: IntroProps) {
  return (
    <Step title={t('first-run.intro-title')} note={t('first-run.intro-body')}>
      <Rows>
        <Row mark={<Icon name="noriva" />} title={t('first-run.library-title')}>
          {t('first-run.library-body')}
        </Row>
        {meetings && (
          <Row mark={<Icon name="write" />} title={t('first-run.meetings-title')}>
            {t('first-run.meetings-row')}
          </Row>
        )}
        <Row mark={<Icon name="robot" />} title={t('first-run.agents-row-title')}>
          {t('first-run.agents-row')}
        </Row>
      </Rows>
      <NextStep>
        <Button kind="primary" size="large" disabled={!ready} onClick={onNext}>
          {t('first-run.continue')}
        </Button>
      </NextStep>
    </Step>
  );
}

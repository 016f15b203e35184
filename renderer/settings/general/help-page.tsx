/*
 * Lists the places to turn to for help, with the running version below them. The guide, support
 * and community go through general.openHelp, while feedback starts the problem report inside the
 * app.
 */
import type { HelpTopic } from '../../../main/shell/settings/general-state.ts';
import { useApi } from '../../kit/api.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { useGeneral } from '../../kit/status/general.ts';
import { t } from '../../kit/translator.ts';
import { useReportProblem } from '../report-problem/report-problem.tsx';
import { PushRow } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';

/** Where help is to be had, and what to say one has. */
export function HelpPage() {
  const { general } = useApi();
  const reportProblem = useReportProblem();
  // Undefined until the general state has been read. Only the note waits for it; the rows are
  // there at once.
  const version = useGeneral().data?.version;
  // Takes the topic and returns the handler, so calling it while rendering opens nothing yet. A
  // failed opening is dropped without a message.
  const open = (topic: HelpTopic) => () => general.openHelp(topic).catch(() => {});
  return (
    <Section label={t('settings.pane.help')}>
      <Rows>
        <PushRow title={t('settings.help.guide')} onOpen={open('guide')} />
        <PushRow title={t('settings.help.feedback')} onOpen={reportProblem} />
        <PushRow title={t('settings.help.support')} onOpen={open('support')} />
        <PushRow
          title={t('settings.help.community')}
          detail={t('settings.help.on-discord')}
          onOpen={open('community')}
        />
      </Rows>
      {version !== undefined && (
        <Note>
          {onThis(t('settings.help.app-name'))}
          <br />
          {t('settings.general.version', { version })}
        </Note>
      )}
    </Section>
  );
}

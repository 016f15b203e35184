import { useId, useState } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import {
  NOTIFICATION_DETAILS,
  type NotificationDetail,
  type VoiceSettings,
} from '../../../main/library/people/voice-settings.ts';
import { useApi } from '../../kit/api.tsx';
import { useProblem } from '../../kit/data/late-failures.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { useVoiceSettings } from '../../sessions/voice/use-voice-settings.ts';
import { ActionRow, RadioRow, ToggleRow } from '../rows/row.tsx';
import { Alert, Note, RadioRows, Rows, Section } from '../rows/section.tsx';
import { withVoiceData } from './voice-settings-visible.ts';

interface VoiceSectionProps {
  layer: ContextLayer;
  people: readonly Person[];
}

/** Whether voices are remembered, how much is said of them, and how to forget them all. */
export function VoiceSection({ layer, people }: VoiceSectionProps) {
  const { voice } = useApi();
  const { phase3, phase4 } = layer;
  const read = useVoiceSettings(phase3 || phase4, true);
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  const deletion = useDeletion(people);

  if (read.status === 'error') return <ErrorNotice message={t('voice.load-failed')} onRetry={read.reload} />;
  if (!shown) return <SettingsSkeleton />;

  function change(part: Partial<VoiceSettings>, send: () => Promise<VoiceSettings>) {
    const [field] = Object.keys(part);
    const withPart = (settings: VoiceSettings) => ({ ...settings, ...part });
    void mutate({ change: withPart, send, lane: `voice:${field}`, failed: t('settings.update-failed') });
  }

  const { known, deleting } = deletion;
  const hasMemory = phase3 || known.length > 0;
  return (
    <>
      {hasMemory && (
        <Section label={t('voice.memory')}>
          <Rows>
            {phase3 && (
              <ToggleRow
                title={t('voice.memory')}
                detail={t('voice.disclosure')}
                checked={shown.memoryEnabled === true}
                onChange={(on) => change({ memoryEnabled: on }, () => voice.setMemoryEnabled(on))}
              />
            )}
            {known.length > 0 && <DeleteAllRow deleting={deleting} onClick={deletion.ask} />}
          </Rows>
          {phase3 && known.length === 0 && (
            <Note>{deletion.isDone ? t('voice.delete-all.done') : t('voice.delete-all.none')}</Note>
          )}
          {deletion.problem && <Alert>{deletion.problem}</Alert>}
        </Section>
      )}
      {phase4 && (
        <DetailChoice
          current={shown.notificationDetail}
          onChoose={(level) =>
            change({ notificationDetail: level }, () => voice.setNotificationDetail(level))
          }
        />
      )}
      {problem && <Alert>{problem}</Alert>}
      {deletion.asking && (
        <ConfirmSheet
          title={t('voice.delete-all.confirm-title')}
          body={t('voice.delete-all.confirm-body')}
          confirm={t('common.delete')}
          onConfirm={deletion.run}
          onCancel={deletion.cancel}
        />
      )}
    </>
  );
}

interface DeleteAllRowProps {
  deleting: boolean;
  onClick: () => void;
}

function DeleteAllRow({ deleting, onClick }: DeleteAllRowProps) {
  const title = deleting ? t('voice.delete-all.deleting') : t('voice.delete-all.title');
  return <ActionRow title={title} danger disabled={deleting} onClick={onClick} />;
}

interface DetailChoiceProps {
  current: NotificationDetail;
  onChoose: (level: NotificationDetail) => void;
}

function DetailChoice({ current, onChoose }: DetailChoiceProps) {
  const name = useId();
  return (
    <Section caption={t('voice.detail.title')}>
      <RadioRows label={t('voice.detail.title')}>
        {NOTIFICATION_DETAILS.map((level) => (
          <RadioRow
            key={level}
            name={name}
            title={t(`voice.detail.${level}.title`)}
            detail={t(`voice.detail.${level}.detail`)}
            checked={level === current}
            onChoose={() => onChoose(level)}
          />
        ))}
      </RadioRows>
      <Note>{t('voice.detail.description')}</Note>
    </Section>
  );
}

/** Everybody's voice is deleted one after another, so that one failure costs only that person. */
function useDeletion(people: readonly Person[]) {
  const { voice } = useApi();
  const [asking, setAsking] = useState(false);
  const [deleting, setDeleting] = useState(false);
  const [isDone, setDone] = useState(false);
  const [problem, setProblem] = useProblem();
  const known = withVoiceData(people);

  async function run() {
    setAsking(false);
    setDone(false);
    setProblem(undefined);
    setDeleting(true);
    let failed = 0;
    for (const { id } of known) await voice.deletePersonVoiceData(id).catch(() => failed++);
    setDeleting(false);
    setDone(failed === 0);
    if (failed > 0) setProblem(t('voice.delete-all.partial', { failed, total: known.length }));
  }

  return {
    known,
    asking,
    deleting,
    isDone,
    problem,
    run,
    ask: () => setAsking(true),
    cancel: () => setAsking(false),
  };
}

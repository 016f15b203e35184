import { useState } from 'react';
import type { Person } from '../../../../main/library/people/person.ts';
import { useApi } from '../../../kit/api.tsx';
import { useProblem } from '../../../kit/data/late-failures.ts';
import { ConfirmSheet } from '../../../kit/layers/confirm-sheet.tsx';
import type { ContextLayer } from '../../../kit/status/context-layer.ts';
import { t } from '../../../kit/translator.ts';
import { useVoiceSettings } from '../../../sessions/voice/use-voice-settings.ts';
import { Row, RowButton } from '../../rows/row.tsx';
import { Alert, Rows, Section } from '../../rows/section.tsx';

interface PersonVoiceSectionProps {
  person: Person;
  layer: ContextLayer;
}

/** How well somebody's voice is known, on their settings page. */
export function PersonVoiceSection({ person, layer: { phase3 } }: PersonVoiceSectionProps) {
  const { voice } = useApi();
  const settings = useVoiceSettings(phase3).data;
  const [asking, setAsking] = useState(false);
  const [problem, setProblem] = useProblem();
  const { id, displayName: name, isSelf, voiceSamples: count } = person;
  const isInUse = phase3 && settings?.memoryEnabled === true;
  if (isSelf || (!isInUse && count === 0)) return null;

  function forget() {
    setAsking(false);
    setProblem(undefined);
    voice.deletePersonVoiceData(id).catch(() => setProblem(t('voice.person.delete-failed')));
  }

  return (
    <Section caption={t('noriva-ai.voice.title')}>
      <Rows>
        <Row title={count > 0 ? t('voice.person.samples', { count }) : t('voice.person.none')}>
          {count > 0 && (
            <RowButton danger onClick={() => setAsking(true)}>
              {t('voice.person.delete')}
            </RowButton>
          )}
        </Row>
      </Rows>
      {problem && <Alert>{problem}</Alert>}
      {asking && (
        <ConfirmSheet
          title={t('voice.person.confirm-title', { name })}
          body={t('voice.person.confirm-body')}
          confirm={t('common.delete')}
          onConfirm={forget}
          onCancel={() => setAsking(false)}
        />
      )}
    </Section>
  );
}

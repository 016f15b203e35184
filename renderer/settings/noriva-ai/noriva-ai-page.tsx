import { MEMORY, SUMMARY_INSTRUCTIONS, WEEKLY_LETTER } from '../../../main/account/feature-flags.ts';
import type { Person } from '../../../main/library/people/person.ts';
import type { SettingsExits } from '../../../main/library/settings/account-settings.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import type { ExperimentFlags } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { ConnectorCatalogPage } from '../connectors/connector-catalog-page.tsx';
import { ConnectorsSection } from '../connectors/connectors-section.tsx';
import { useConnectorCatalog } from '../connectors/use-connector-catalog.ts';
import { MemoryPageView } from '../memory/memory-page-view.tsx';
import { PushRow } from '../rows/row.tsx';
import { Rows, Section } from '../rows/section.tsx';
import { ApprovalsRow } from './approvals-row.tsx';
import { InstructionRows } from './instructions/instruction-rows.tsx';
import { MemoryRow } from './memory-row.tsx';
import { OtherAiAppsPage } from './other-apps/other-ai-apps-page.tsx';
import type { NorivaAiSubpage } from './subpages.ts';
import { VoiceSection } from './voice-section.tsx';
import { voiceSettingsVisible } from './voice-settings-visible.ts';
import { WeeklyLetterRow } from './weekly-letter-row.tsx';

interface NorivaAiPageProps {
  flags: ExperimentFlags;
  /** Absent until it is read. */
  kept?: Pick<SettingsExits, 'chatInstructions'>;
  layer: ContextLayer;
  /** Absent until they are read. */
  people?: readonly Person[];
  subpage?: NorivaAiSubpage;
  onPush: (subpage: NorivaAiSubpage) => void;
}

/** How the product AI answers, and what it may use. */
export function NorivaAiPage(props: NorivaAiPageProps) {
  const { layer, people, subpage, onPush } = props;
  const held = useConnectorCatalog();
  switch (subpage) {
    case 'catalog':
      return <ConnectorCatalogPage held={held} />;
    case 'memory':
      return <MemoryPageView />;
    case 'voice':
      return people && <VoiceSection layer={layer} people={people} />;
    case 'other-apps':
      return <OtherAiAppsPage />;
    default:
      return (
        <>
          <ConnectorsSection held={held} onBrowse={() => onPush('catalog')} />
          <Groups {...props} />
        </>
      );
  }
}

function Groups({ flags, kept, layer, people, onPush }: NorivaAiPageProps) {
  const hasMemory = flags[MEMORY] === true;
  const hasSummary = flags[SUMMARY_INSTRUCTIONS] === true;
  /** Instructions that were given while they could be stay in force: they can still be read and cleared. */
  const clearOnly = !hasMemory && !hasSummary;
  const hasVoice = people !== undefined && voiceSettingsVisible(layer, people);
  return (
    <>
      {(!clearOnly || kept?.chatInstructions) && (
        <Section caption={t('noriva-ai.groups.replies')}>
          <Rows>
            <InstructionRows summary={hasSummary} clearOnly={clearOnly} />
            {hasMemory && <MemoryRow onOpen={() => onPush('memory')} />}
          </Rows>
        </Section>
      )}
      {flags[WEEKLY_LETTER] === true && (
        <Section caption={t('noriva-ai.groups.letters')}>
          <Rows>
            <WeeklyLetterRow />
          </Rows>
        </Section>
      )}
      <Section caption={t('noriva-ai.groups.access')}>
        <Rows>
          <ApprovalsRow />
          {hasVoice && (
            <PushRow
              icon="mic"
              title={t('noriva-ai.voice.title')}
              detail={t('noriva-ai.voice.detail')}
              onOpen={() => onPush('voice')}
            />
          )}
        </Rows>
      </Section>
      <Section caption={t('noriva-ai.groups.other-apps')}>
        <Rows>
          <PushRow
            icon="robot"
            title={t('noriva-ai.other-apps.title')}
            detail={t('noriva-ai.other-apps.detail')}
            onOpen={() => onPush('other-apps')}
          />
        </Rows>
      </Section>
    </>
  );
}

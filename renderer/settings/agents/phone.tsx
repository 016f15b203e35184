/*
 * Shows the agent on the phone as a section with a single row, or nothing while the experiment has
 * no value. That value alone decides the state's words, the tone and whether there is a button;
 * pausing goes out through the writes that the parent passes in.
 */
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { Rows, Section } from '../rows/section.tsx';
import { AgentRow } from './agent-row.tsx';
import { PauseButton } from './pause-button.tsx';
import { StateLine } from './state-line.tsx';
import type { AgentWrites } from './use-agent-writes.ts';

/**
 * Looked up once, when the module loads, so the translator must have its language by then. The
 * keys are the values that the experiment can take here.
 */
const PHONE_STATES = {
  connected: t('agents.connected'),
  paused: t('agents.paused'),
  connect: t('tovra.connect'),
};

/** Tovra, which lives on the phone. */
export function Phone({ writes }: { writes: AgentWrites }) {
  const { tovra } = useExperiments();
  if (!tovra) return null;
  const name = agentProductName('tovra');
  // Before it is connected there is nothing to pause, so no button shows. A press sends the state
  // wanted next: true when connected, false when paused.
  return (
    <Section caption={t('agents.phone')}>
      <Rows>
        <AgentRow
          mark={<AgentMark provider="tovra" size="lg" />}
          name={name}
          state={
            <StateLine tone={tovra === 'connected' ? 'success' : undefined}>{PHONE_STATES[tovra]}</StateLine>
          }
          control={
            tovra !== 'connect' && (
              <PauseButton
                name={name}
                paused={tovra === 'paused'}
                busy={writes.pausing === 'tovra'}
                onPress={() => writes.pause('tovra', tovra !== 'paused')}
              />
            )
          }
        />
      </Rows>
    </Section>
  );
}

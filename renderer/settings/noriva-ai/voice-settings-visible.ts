import type { Person } from '../../../main/library/people/person.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';

export function withVoiceData<Someone extends Pick<Person, 'voiceSamples'>>(
  people: readonly Someone[],
): Someone[] {
  return people.filter(({ voiceSamples }) => voiceSamples > 0);
}

/** Voices can be forgotten for as long as any are kept, whatever else is switched off by then. */
export function voiceSettingsVisible(
  { phase3, phase4 }: ContextLayer,
  people: readonly Pick<Person, 'voiceSamples'>[],
): boolean {
  return phase3 || phase4 || withVoiceData(people).length > 0;
}

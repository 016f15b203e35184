/** What the realtime speech service is sent, and where: the address of a session, and chunks of audio. */
import type { ScribeSession } from '../../account/back-end/product-ai.ts';
import { SPEECH_SERVICE } from '../../account/build-settings.ts';

export const SCRIBE_SAMPLE_RATE = 16_000;
export const SCRIBE_AUDIO_FORMAT = 'pcm_16000';
export const BYTES_PER_MS = 32;

const COMMIT_PAD_MS = 500;
const CONTEXT_LENGTH = 50;

const [FIRST_LABEL, ...DOMAIN] = SPEECH_SERVICE.host.split('.');
const REGION = `${SPEECH_SERVICE.unitedStatesLabel}|[a-z]{2}\\.${SPEECH_SERVICE.residencyLabel}`;
const HOSTS = new RegExp(`^${FIRST_LABEL}\\.(?:(?:${REGION})\\.)?${DOMAIN.join('\\.')}$`);

/** The address with its token, which is never logged. None for one that would send a meeting anywhere else. */
export function connectionUrl({ url, token }: Pick<ScribeSession, 'url' | 'token'>): string | undefined {
  const address = URL.parse(url);
  if (address?.protocol !== 'wss:' || !HOSTS.test(address.host)) return undefined;
  address.searchParams.set('token', token);
  return address.href;
}

/** Which messages follow each committed transcript. */
export interface Companions {
  timestamps: boolean;
  diarized: boolean;
  entities: boolean;
  redacted: boolean;
  edited: boolean;
}

export function companionsOf(url: string): Companions {
  const query = queryOf(url);
  return {
    timestamps: query.get('include_timestamps') === 'true',
    diarized: query.get('diarize') === 'true',
    entities: query.has('entity_detection'),
    redacted: query.has('entity_redaction'),
    edited: query.has('transcript_edit'),
  };
}

/** Whether the service commits where it expects a turn to end, instead of after a silence. */
export function predictsTurns(url: string): boolean {
  return queryOf(url).get('commit_strategy') === 'turn_prediction';
}

function queryOf(url: string): URLSearchParams {
  return URL.parse(url)?.searchParams ?? new URLSearchParams();
}

/** What goes with a connection's first chunk. */
export interface FirstChunk {
  previousText?: string;
  keytermLibrary: readonly string[];
}

export function audioChunk(pcm: Uint8Array, first?: FirstChunk, commit = false): string {
  return JSON.stringify({
    message_type: 'input_audio_chunk',
    audio_base_64: Buffer.from(pcm.buffer, pcm.byteOffset, pcm.byteLength).toString('base64'),
    commit,
    sample_rate: SCRIBE_SAMPLE_RATE,
    previous_text: first?.previousText || undefined,
    keyterm_library: first?.keytermLibrary.length ? first.keytermLibrary : undefined,
  });
}

export function commitChunk(): string {
  return audioChunk(new Uint8Array(COMMIT_PAD_MS * BYTES_PER_MS), undefined, true);
}

/** The end of what was said last, from the start of a word where one is near. */
export function previousText(text: string | undefined): string | undefined {
  const trimmed = text?.trim() ?? '';
  if (trimmed.length <= CONTEXT_LENGTH) return trimmed || undefined;
  const end = trimmed.slice(-CONTEXT_LENGTH);
  const space = end.indexOf(' ');
  return space >= 1 && space < CONTEXT_LENGTH / 2 ? end.slice(space + 1) : end;
}

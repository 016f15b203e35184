/** A session as the page has it already, or else as the core reads it. */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { RecordingDetail, SessionDetail } from '../../../main/library/records/session-detail.ts';
import type { SessionNames } from '../../kit/sessions/session-names.ts';
import { loadSessionNames } from '../../kit/sessions/use-session-names.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';

export interface KnownSession {
  detail?: RecordingDetail;
  names?: SessionNames;
}

export async function readSession(
  api: BridgeObject,
  sessionId: string,
  layer: ContextLayer,
  known: KnownSession = {},
): Promise<Required<KnownSession>> {
  const [detail, names] = await Promise.all([
    known.detail ?? readDetail(api, sessionId),
    known.names ?? loadSessionNames(api, sessionId, layer),
  ]);
  return { detail, names };
}

export async function readDetail({ library }: BridgeObject, sessionId: string): Promise<RecordingDetail> {
  const detail = await library.getSession(sessionId);
  if (isRecording(detail)) return detail;
  throw new Error(t('ui.went-wrong'));
}

/** The id of a chat has a detail too. */
function isRecording(detail: SessionDetail): detail is RecordingDetail {
  return 'attachments' in detail;
}

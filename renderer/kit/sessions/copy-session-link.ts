import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { SessionShareLink } from '../../../main/library/records/session-share.ts';
import { lateText } from '../clips/clip.ts';
import { failureText } from '../data/failure-text.ts';
import { productReporter } from '../data/product-reporter.ts';
import { t } from '../translator.ts';
import { shareAddress, shareContents } from './share-contents.ts';

/** What a page says of a copied link for a few seconds, or of a failure until the next try. */
export interface CopyNotice {
  text: string;
  error: boolean;
}

/** Copies a session's public link, which is made if there is none. */
export async function copySessionLink(
  api: BridgeObject,
  sessionId: string,
  atMs?: number,
): Promise<SessionShareLink> {
  const address = lateText();
  try {
    const link = await api.library.shareSession(sessionId, {});
    await address.write(shareAddress(link.url, atMs));
    reportShared(api, sessionId);
    return link;
  } finally {
    address.drop();
  }
}

export async function copyLinkNotice(
  api: BridgeObject,
  sessionId: string,
  atMs?: number,
): Promise<CopyNotice> {
  try {
    const link = await copySessionLink(api, sessionId, atMs);
    return { text: t('share.link.copied-with', { contents: shareContents(link) }), error: false };
  } catch (failure) {
    return { text: failureText(failure, t('session-actions.link-failed')), error: true };
  }
}

export function reportShared(api: Pick<BridgeObject, 'coreUsage' | 'productAnalytics'>, session_id: string) {
  productReporter(api)({
    event: 'recording.shared',
    properties: { session_id, share_stage: 'completed', share_type: 'copy_link' },
  });
}

/*
 * Puts a message's text on the clipboard, and asks the API for names only when the text mentions
 * something.
 */
import type { Labels } from '../../../main/conversation/message/composition.ts';
import { namesAnything } from '../../../main/conversation/message/reference-tokens.ts';
import { useApi } from '../../kit/api.tsx';
import { withReferenceNames } from '../../kit/references/reference-names.ts';
import { t } from '../../kit/translator.ts';
import { CopyButton } from './copy-button.tsx';

/** Copies a message, with names in the place of what it mentions. */
export function CopyReplyButton({ text, titles }: { text: string; titles?: Labels }) {
  const api = useApi();
  // Text that mentions nothing is written as it stands, without waiting for a lookup.
  const copy = async () =>
    navigator.clipboard.writeText(namesAnything(text) ? await withReferenceNames(api, text, titles) : text);
  return <CopyButton copy={copy} label={t('chat.copy')} />;
}

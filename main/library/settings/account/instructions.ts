/** What the user told the product AI about how to answer and how to write summaries. */
import type { QuarroApi } from '../../../account/back-end/back-end-client.ts';
import type { SettingsExtras } from '../../../account/back-end/users.ts';
import { recordOf, textOf } from '../../../base/values/stored-values.ts';
import type { Instructions } from '../account-settings.ts';
import type { StillCurrent } from '../write-chain.ts';

export function instructionsOf({ personalization, summaryInstructions }: SettingsExtras): Instructions {
  return {
    chat: textOf(recordOf(personalization).systemPrompt) ?? '',
    summary: textOf(summaryInstructions) ?? '',
  };
}

/**
 * They share a record with settings of other devices, and the back end replaces that record whole. Nothing is written
 * when `rewrite` gives no text.
 */
export async function rewriteChatInstructions(
  api: Pick<QuarroApi, 'getSettingsExtras' | 'patchSettingsExtras'>,
  stillCurrent: StillCurrent,
  rewrite: (current: string) => string | undefined,
): Promise<void> {
  const extras = await api.getSettingsExtras();
  stillCurrent();
  const systemPrompt = rewrite(instructionsOf(extras).chat);
  if (systemPrompt === undefined) return;
  await api.patchSettingsExtras({ personalization: { ...recordOf(extras.personalization), systemPrompt } });
}

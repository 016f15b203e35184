import { useContext, useId, useMemo } from 'react';
import { referencesIn } from '../../../main/conversation/message/reference-tokens.ts';
import { guideTargets } from '../guide/guide-targets.ts';
import { SettingsLinksContext } from '../guide/settings-links.ts';
import type { LinkDefinitions } from '../notes/code-lines.ts';
import { useGone } from '../references/use-gone.ts';
import type { Drawing } from './blocks.ts';
import { FileLinksContext, LiveCitesContext, PreviewBaseContext, SeekContext } from './contexts.ts';
import { checklist, filePreview, markdown } from './renderers.ts';
import { useLinkChips } from './use-link-chips.ts';
import { useReferenceNames } from './use-reference-names.ts';

interface DrawnText {
  text: string;
  isChat: boolean;
  tasks: boolean;
  definitions?: LinkDefinitions;
}

/** How a text is drawn here and now. It changes only when something in the text would look different. */
export function useDrawing({ text, isChat, tasks, definitions }: DrawnText): Drawing {
  const instance = useId();
  const references = useMemo(() => referencesIn(text), [text]);
  const nameOf = useReferenceNames(references);
  const isGone = useGone(references);
  const chipOf = useLinkChips(text, definitions);
  const seeks = useContext(SeekContext) !== undefined;
  const preview = useContext(PreviewBaseContext);
  const outputs = useContext(FileLinksContext)?.outputs;
  const opens = useContext(SettingsLinksContext)?.opens;
  const lines = useContext(LiveCitesContext)?.lines;
  const times = lines && [...lines.keys()].join(' ');

  return useMemo(
    () => ({
      renderer: tasks ? checklist : preview ? filePreview : markdown,
      definitions,
      given: {
        instance,
        nameOf,
        isGone,
        chipOf,
        seeks,
        preview,
        citedTimes: times === undefined ? undefined : new Set(times.split(' ')),
        outputs: isChat ? outputs : undefined,
        targetOf: isChat && opens ? guideTargets(opens) : undefined,
      },
    }),
    [tasks, definitions, instance, nameOf, isGone, chipOf, seeks, preview, times, isChat, outputs, opens],
  );
}

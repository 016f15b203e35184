import { useMemo } from 'react';
import { turnOutputs } from '../../../main/conversation/files/conversation-files.ts';
import type { StepFile } from '../../../main/conversation/steps/reply-step.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import type { StepLinks } from '../steps/step-links.ts';
import { isInline } from './rules/shown-turn.ts';
import type { TurnInputs } from './turn-inputs.ts';

/** A screen may hand in new functions at every drawing; the rows get the same ones throughout. */
export function useStepLinks({ turn, remote, outputs, onUndo, onOpenFile }: TurnInputs): StepLinks {
  function openPicture({ path, inShared }: StepFile) {
    const made = turn.undone ? [] : turnOutputs(turn.items);
    const output = made.find((each) => each.path === path || each.path === inShared);
    if (output) outputs?.onOpen(output.id);
    else onOpenFile?.(inShared).catch(() => {});
  }
  const actions = useStableActions({ onUndo, onOpenFile, openPicture, openOutput: outputs?.onOpen });
  const { provider } = turn;
  const sessionId = outputs?.sessionId;
  const hasPictures = onOpenFile !== undefined && isInline(turn, remote !== undefined);

  return useMemo(() => {
    const { openPicture: onOpen, openOutput, ...rest } = actions;
    const links = { ...rest, you: { sessionId, provider } };
    if (sessionId === undefined || !openOutput) return links;
    const thumbs = hasPictures ? { sessionId, onOpen } : undefined;
    return { ...links, outputs: { sessionId, onOpen: openOutput }, thumbs };
  }, [actions, sessionId, provider, hasPictures]);
}

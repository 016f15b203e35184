/*
 * Reads one conversation by its session id and takes both the status line and the folding body of
 * a CardShell from its newest message. The fold is local state, and it also changes how the line
 * is worded.
 */
import { useState } from 'react';
import { ClippedAnswer } from '../../../conversation/turn/words/clipped-answer.tsx';
import { useConversation } from '../../../kit/threads/use-conversation.ts';
import { CardShell, type ShellInputs } from './card-shell.tsx';
import { NOT_ON_THIS_MAC, tovraLine } from './work-lines.ts';

interface TovraWorkCardProps extends ShellInputs {
  sessionId: string;
  title: string;
  source: string;
}

/** Tovra's row doesn't say how it stands, so its conversation is read even while the card is closed. */
export function TovraWorkCard({ sessionId, ...shell }: TovraWorkCardProps) {
  const [open, setOpen] = useState(false);
  const conversation = useConversation(sessionId).data;
  const last = conversation?.provider === 'tovra' ? conversation.messages.at(-1) : undefined;
  // Once open, the body holds the answer itself, so the line says it is finished instead of
  // repeating a preview.
  const line = last && tovraLine(last, open);
  // Null and undefined differ here: null gives the fixed notice, undefined an empty string. Either
  // way the body is defined, so the shell keeps its toggle.
  const words = conversation === null ? NOT_ON_THIS_MAC : (line?.text ?? '');
  return (
    <CardShell
      {...shell}
      provider="tovra"
      line={line}
      open={open}
      onToggle={() => setOpen(!open)}
      body={last?.kind === 'tovra' ? <ClippedAnswer text={last.text} onOpen={shell.onOpen} /> : words}
    />
  );
}

/**
 * Files are parsed on threads of their own: however long one takes, the window goes on. A thread is made for one
 * file, and what it took of the computer is free again when it has answered.
 */
export type ThreadAnswer<Answer> = { answer: Answer } | { failure: string };

/** Nobody waits longer than that for a file. */
const PATIENCE_MS = 60_000;

export function askThread<Answer>(
  thread: Worker,
  question: unknown,
  handedOver: Transferable[] = [],
): Promise<Answer> {
  return new Promise<Answer>((resolve, reject) => {
    const patience = setTimeout(() => end(() => reject(new Error('The file takes too long.'))), PATIENCE_MS);

    function end(settle: () => void) {
      clearTimeout(patience);
      thread.terminate();
      settle();
    }

    thread.onmessage = ({ data }: MessageEvent<ThreadAnswer<Answer>>) =>
      end(() => ('answer' in data ? resolve(data.answer) : reject(new Error(data.failure))));
    thread.onerror = ({ message }) => end(() => reject(new Error(message || 'The thread failed.')));
    thread.postMessage(question, handedOver);
  });
}

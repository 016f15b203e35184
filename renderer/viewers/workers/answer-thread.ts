import type { ThreadAnswer } from './ask-thread.ts';

/** The thread's side of `askThread`. */
export function answerThread<Question, Answer>(work: (question: Question) => Promise<Answer>) {
  const reply = (given: ThreadAnswer<Answer>) => postMessage(given);
  addEventListener('message', ({ data }: MessageEvent<Question>) => {
    work(data).then(
      (answer) => reply({ answer }),
      (error) => reply({ failure: String(error) }),
    );
  });
}

/** The page's side of the colouring: every file that is shown shares one worker for it, and what that has learnt. */
import type { CodeLanguage } from '../file-language.ts';
import type { ColouringAnswer, ColouringRequest } from './colouring.worker.ts';
import type { TokenLine } from './token.ts';

let shared: Worker | undefined;
let passes = 0;

/** Fails when it is stopped, and when the language's grammar can't be had. */
export function colourLines(
  lines: readonly string[],
  language: CodeLanguage,
  signal: AbortSignal,
): Promise<readonly TokenLine[]> {
  shared ??= new Worker(new URL('./colouring.worker.ts', import.meta.url), { type: 'module' });
  const worker = shared;
  const pass = ++passes;
  const ask = (request: ColouringRequest) => worker.postMessage(request);

  return new Promise((resolve, reject) => {
    const coloured: TokenLine[] = [];
    const over = new AbortController();
    const until = { signal: over.signal };

    function end(settle: () => void) {
      over.abort();
      settle();
    }

    worker.addEventListener(
      'message',
      ({ data }: MessageEvent<ColouringAnswer>) => {
        if (data.pass !== pass) return;
        if ('slice' in data) coloured.push(...data.slice);
        else if (data.ended === 'whole') end(() => resolve(coloured));
        else end(() => reject(new Error('The colouring failed.')));
      },
      until,
    );
    worker.addEventListener(
      'error',
      () => {
        // The next file begins with another.
        if (shared === worker) shared = undefined;
        end(() => reject(new Error('No worker could be started.')));
      },
      until,
    );
    signal.addEventListener(
      'abort',
      () => {
        ask({ pass, stop: true });
        end(() => reject(signal.reason));
      },
      until,
    );
    ask({ pass, lines, language });
  });
}

/** What the page says of one box to the core, and what the core's answers put into the box. */
import type { FrameAnswer, FrameRequest, HtmlSource } from '../../../main/files/html-frame.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';

/** Where the box is seen, and whether something of the page lies over it. */
export type SeenBox = Pick<FrameRequest, 'bounds' | 'contentBounds' | 'covered'>;

export interface FrameState {
  failure?: string;
  /** Only while something lies over the box is there a picture in it. */
  snapshot?: string;
}

interface FrameRequestsDeps {
  source: HtmlSource;
  frameId: string;
  place: (request: FrameRequest) => Promise<FrameAnswer>;
  show: (state: FrameState) => void;
}

export function createFrameRequests({ source, frameId, place, show }: FrameRequestsDeps) {
  let isOpen = true;
  let sent = '';
  let newest = 0;
  // The last request that found the box clear: a picture from before it is of another covering.
  let lastClear = 0;
  let picture: string | undefined;

  return {
    tell(seen: SeenBox) {
      const request: FrameRequest = { source, frameId, ...seen };
      const text = JSON.stringify(request);
      if (text === sent) return;
      sent = text;
      const number = ++newest;
      if (!request.covered) lastClear = number;
      place(request).then(
        ({ snapshot }) => {
          if (!isOpen) return;
          // The core takes one picture of each covering, and the box may have moved on before it comes.
          if (lastClear === newest) picture = undefined;
          else if (snapshot && number > lastClear) picture = snapshot;
          show({ snapshot: picture });
        },
        (error) => {
          if (isOpen) show({ failure: failureText(error, t('files.page.failed')), snapshot: picture });
        },
      );
    },
    close() {
      isOpen = false;
      show({});
      place({ source, frameId, bounds: null }).catch(() => {});
    },
  };
}

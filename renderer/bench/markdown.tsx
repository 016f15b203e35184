/** Draws Markdown as the application's windows do, and lets the bare parser loose on the same text beside it. */
import '../gallery/frame/bridge.ts';

import MarkdownIt from 'markdown-it';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { ApiProvider } from '../kit/api.tsx';
import { bridge } from '../kit/bridge.ts';
import { Markdown } from '../kit/markdown/markdown.tsx';
import '../kit/page.css';

const parser = new MarkdownIt({ linkify: true });

function timed(work: () => void): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}

function drawing() {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  return {
    place,
    show(source: string) {
      flushSync(() =>
        root.render(
          <ApiProvider api={bridge}>
            <Markdown kind="chat" source={source} />
          </ApiProvider>,
        ),
      );
    },
    end() {
      root.unmount();
      place.remove();
    },
  };
}

const measures = {
  parse: (source: string) => timed(() => void parser.render(source)),

  /** Until every line has its place on the page. */
  draw(source: string) {
    const { place, show, end } = drawing();
    const taken = timed(() => {
      show(source);
      place.getBoundingClientRect();
    });
    end();
    return taken;
  },

  /** The text arrives in so many pieces, and each is shown. */
  stream(source: string, pieces: number) {
    const { show, end } = drawing();
    const taken = timed(() => {
      for (let piece = 1; piece <= pieces; piece++) show(source.slice(0, (source.length * piece) / pieces));
    });
    end();
    return taken;
  },
};

declare global {
  interface Window {
    measures: typeof measures;
  }
}

window.measures = measures;

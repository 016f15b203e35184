/** The window of Windows' preview program, and its share sheet. */
import type { PreviewNews, PreviewPress } from '../../programs/preview/preview-link.ts';
import { drawOnDesktop, html } from '../desktop-page/desktop.ts';
import { noteOutside } from '../desktop-page/outside.ts';
import { programLinks } from './links.ts';

let title: string | undefined;

/**
 * Sharing leaves the title alone; any news but `shown` clears it.
 */
const program = programLinks<PreviewNews, PreviewPress>('preview', {
  hear(news) {
    if (news.kind === 'shared') noteOutside(news.path);
    else title = news.kind === 'shown' ? news.title : undefined;
  },
});

// The title outlasts a run that ends without news, hence the check of `isRunning`. Pressing Close
// only tells the program: the card stays until news or the end of the link.
drawOnDesktop('Preview', (onPress) =>
  title && program.isRunning()
    ? [
        html`<div>${title}</div><button ${onPress('Close', () => program.tell('close'))}>Close preview</button>`,
      ]
    : [],
);

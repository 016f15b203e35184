/*
 * Starts the page, as the frame or, with `bare`, as the specimens alone. The bridge import comes
 * first because loading it defines `window.noriva`, which has to exist before the modules below
 * are evaluated.
 */
import './bridge.ts';

import '../../kit/look/page.css';
import '../../kit/look/scroll-bars.css';
import { createRoot } from 'react-dom/client';
import { ApiProvider } from '../../kit/api.tsx';
import { bridge } from '../../kit/bridge.ts';
import { Frame } from './frame.tsx';
import { Specimens } from './specimens.tsx';
import { view } from './view.ts';

const page = document.documentElement;
// The frame's own headings are English whatever language is chosen.
page.lang = view.bare ? view.language : 'en-US';
page.style.colorScheme = view.theme;

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element.');

createRoot(root).render(
  <ApiProvider api={bridge}>{view.bare ? <Specimens group={view.group} /> : <Frame />}</ApiProvider>,
);

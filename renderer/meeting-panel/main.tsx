import { StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { onLeaving } from '../kit/page/last-word.ts';
import { bridge } from './bridge.ts';
import { MeetingPanel } from './meeting-panel.tsx';
import { page } from './page.ts';
import { pageRoot } from './page-root.ts';

// At once: the notes' field must be there before the core's first message.
flushSync(() =>
  pageRoot().render(
    <StrictMode>
      <MeetingPanel />
    </StrictMode>,
  ),
);

onLeaving(page.notes.send);
addEventListener('input', () => bridge.typed());

import '../kit/look/page.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { schedule } from '../../main/base/schedule.ts';
import { BarContext, createBar } from './bar.ts';
import { DictationBarApp } from './dictation-bar-app.tsx';
import { language } from './translator.ts';

document.documentElement.lang = language;

const root = document.getElementById('root');
if (root && window.dictationBar) {
  // Before the first drawing: the core may ask for the ring's setup in the moment in which the page has loaded.
  const bar = createBar(window.dictationBar, schedule);
  createRoot(root).render(
    <StrictMode>
      <BarContext value={bar}>
        <DictationBarApp />
      </BarContext>
    </StrictMode>,
  );
}

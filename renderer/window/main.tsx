import '../kit/look/page.css';
import '../kit/look/scroll-bars.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { ApiProvider } from '../kit/api.tsx';
import { bridge } from '../kit/bridge.ts';
import { passMenuKey } from '../kit/lists/row-focus.ts';
import { language } from '../kit/translator.ts';
import { keepReportRequests } from '../settings/report-problem/report-requests.ts';
import { App } from './app.tsx';
import { renderErrorOptions } from './crash/render-errors.ts';
import { RootErrorBoundary } from './crash/root-error-boundary.tsx';

document.documentElement.lang = language;
document.addEventListener('contextmenu', passMenuKey);

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element.');

createRoot(
  root,
  renderErrorOptions(() => {}),
).render(
  <StrictMode>
    <RootErrorBoundary>
      <ApiProvider api={bridge}>
        <App reportRequests={keepReportRequests(bridge.app)} />
      </ApiProvider>
    </RootErrorBoundary>
  </StrictMode>,
);

import '../kit/look/page.css';
import './page.css';
import { createRoot, type Root } from 'react-dom/client';
import { language } from './bridge.ts';

/** What the panel's page and the tooltip's both begin with. */
export function pageRoot(): Root {
  document.documentElement.lang = language;
  const root = document.getElementById('root');
  if (!root) throw new Error('The page has no root element.');
  return createRoot(root);
}

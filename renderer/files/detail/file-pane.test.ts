import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import { ApiContext, MemoryContext } from '../../kit/api.tsx';
import { createReadCache, remember } from '../../kit/data/read-cache.ts';
import { fakeBridge } from '../../kit/page.fixture.ts';
import { FilePane } from './file-pane.tsx';

test('a file that was deleted is no longer shown, though the window still knows it', () => {
  const memory = createReadCache();
  remember(memory, 'file:tides', { file: { id: 'tides', name: 'Tides.pdf', tags: [] }, truncated: false });
  remember(memory, 'gone:file:tides', [{ kind: 'file', id: 'tides' }]);
  const ignore = () => {};
  const pane = createElement(FilePane, {
    fileId: 'tides',
    edge: { onClose: ignore },
    onOpenSession: ignore,
    onAsk: ignore,
    onSendTo: ignore,
  });
  const page = renderToString(
    createElement(
      ApiContext,
      { value: fakeBridge().api },
      createElement(MemoryContext, { value: memory }, pane),
    ),
  );
  expect(page).toContain('This file was deleted');
  expect(page).not.toContain('Tides.pdf');
});

/** The application menu's "Attach Files…" goes to one of the window's views, and is off while there is none. */
import { useEffect, useEffectEvent } from 'react';
import { useApi } from '../../kit/api.tsx';

interface AttachTarget {
  root: () => Element | null;
  /** A pane beside a chat. */
  companion: () => boolean;
}

const targets = new Set<AttachTarget>();

export function useAttachShortcut(
  root: () => Element | null,
  companion: boolean,
  enabled: boolean,
  run: () => Promise<void>,
) {
  const api = useApi();
  const rootNow = useEffectEvent(root);
  const isCompanion = useEffectEvent(() => companion);
  const runNow = useEffectEvent(run);

  useEffect(() => {
    if (!enabled) return;
    const target = { root: () => rootNow(), companion: () => isCompanion() };
    const tellWindow = () => api.window.setCanAttach(targets.size > 0).catch(() => {});
    targets.add(target);
    tellWindow();
    const stop = api.app.onAttachFiles(() => {
      if (chosenTarget() === target) runNow().catch(() => {});
    });
    return () => {
      stop();
      targets.delete(target);
      tellWindow();
    };
  }, [api, enabled]);
}

function chosenTarget(): AttachTarget | undefined {
  const all = [...targets];
  return (
    all.find(({ root }) => root()?.contains(document.activeElement)) ??
    all.find(({ companion }) => !companion()) ??
    all[0]
  );
}

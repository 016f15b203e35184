import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';

/** The newest releases, which the panel and the bell share. */
export function useReleases() {
  const { whatsNew } = useApi();
  return useAsync(() => whatsNew.get(), 'whats-new');
}

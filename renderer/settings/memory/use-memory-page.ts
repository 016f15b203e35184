import type { MemoryPage } from '../../../main/library/settings/ai-memory.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';

interface HeldMemory {
  page?: MemoryPage;
  failed: boolean;
  /** Takes the page that a write answered with. */
  setPage: (page: MemoryPage) => void;
  reload: () => void;
}

export function useMemoryPage(): HeldMemory {
  const { data, status, set, reload } = useSettingRead(SETTING_READS.memory);
  return { page: data, failed: status === 'error', setPage: set, reload };
}

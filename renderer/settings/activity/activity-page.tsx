import { ACTIVITY_STREAKS } from '../../../main/account/feature-flags.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { ActivityBody } from './page/activity-body.tsx';
import { useActivity } from './statistics/use-activity.ts';

/** How often the user uses Noriva, below the title of its settings page. */
export function ActivityPage() {
  const { flags } = useExperiments();
  const activity = useActivity();
  return flags[ACTIVITY_STREAKS] === true && activity ? <ActivityBody {...activity} /> : null;
}

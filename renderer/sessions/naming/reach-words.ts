import type { Person } from '../../../main/library/people/person.ts';
import { t } from '../../kit/translator.ts';
import type { WhoSubject } from './who-subject.ts';

interface ReachOption {
  title: string;
  hint: string;
}

export interface ReachWords {
  title: string;
  subtitle: string;
  justThis: ReachOption;
  pick: ReachOption;
  all: ReachOption;
}

/** What it would mean to give lines of one speaker to somebody else: one of them, some, or all. */
export function reachWords(
  { fromName: from, fromIsSelf, fromCount: count }: WhoSubject,
  { displayName: name, isSelf }: Person,
): ReachWords {
  const stay = { from, name, count: count - 1 };
  const all = { from, name, count };
  if (isSelf)
    return {
      title: t('speakers.reach-title-self'),
      subtitle: t('speakers.reach-sub', all),
      justThis: { title: t('speakers.just-this'), hint: t('speakers.just-this-hint-self', stay) },
      pick: { title: t('speakers.pick'), hint: t('speakers.pick-hint-self') },
      all: { title: t('speakers.all-lines', all), hint: t('speakers.all-lines-hint-self', all) },
    };
  const others = {
    title: t('speakers.reach-title', { name }),
    pick: { title: t('speakers.pick'), hint: t('speakers.pick-hint', { name }) },
  };
  if (fromIsSelf)
    return {
      ...others,
      subtitle: t('speakers.reach-sub-from-self', all),
      justThis: { title: t('speakers.just-this'), hint: t('speakers.just-this-hint-from-self', stay) },
      all: {
        title: t('speakers.all-lines-from-self', all),
        hint: t('speakers.all-lines-hint-from-self', all),
      },
    };
  return {
    ...others,
    subtitle: t('speakers.reach-sub', all),
    justThis: { title: t('speakers.just-this'), hint: t('speakers.just-this-hint', stay) },
    all: { title: t('speakers.all-lines', all), hint: t('speakers.all-lines-hint', all) },
  };
}

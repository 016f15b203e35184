/** Things to show in specimens, in the language that is looked at: short, too long, and as people write them. */
import type { AppLanguage } from '../../../catalogs/languages.ts';
import { view } from './view.ts';

interface Words {
  title: string;
  longTitle: string;
  person: string;
  sentence: string;
}

const WORDS: Record<AppLanguage, Words> = {
  'en-US': {
    title: 'Harbour walk-through',
    longTitle:
      'Notes from the second planning round about the harbour, the ferry timetable and everything that was left open in March',
    person: 'Mika Tanaka',
    sentence:
      'The ferry leaves twenty minutes earlier from Monday, so the tour needs another starting point.',
  },
  'ja-JP': {
    title: '港の下見',
    longTitle:
      '港とフェリーの時刻表、それに三月から持ち越しになっているすべての課題についての第二回計画会議のメモ',
    person: '田中美香',
    sentence: '月曜日からフェリーが二十分早く出るため、ツアーの出発地点を変える必要があります。',
  },
  'zh-TW': {
    title: '港口場勘',
    longTitle: '第二輪規劃會議關於港口、渡輪時刻表以及三月以來所有懸而未決事項的完整會議紀錄與後續追蹤清單',
    person: '陳美華',
    sentence: '渡輪從星期一起提早二十分鐘開船，所以導覽需要另一個出發地點。',
  },
};

export const words = WORDS[view.language];

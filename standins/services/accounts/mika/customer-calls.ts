/** Calls with harbours, and with somebody who wants to work with them. */
import type { Library } from '../library.ts';
import { addRecording } from '../recordings.ts';

/**
 * Writes five recordings straight into the library and returns nothing. The name of each is a key
 * and not a label: files.ts hangs a file on a recording by repeating its name as session, so
 * renaming one here means renaming it there. A transcript holds one "Speaker: words" per line and
 * hands its first line break and its indentation to addRecording, since a template string keeps
 * both. The notes start at the left margin because they are Markdown, where four leading spaces
 * would turn a paragraph into a code block.
 */
export function addCustomerCalls(library: Library): void {
  // workday is taken out of the diary and called on its own, so it must work without `this`. Its
  // numbers count back: workday(10) here lies before workday(2), and settings.ts opens the account
  // at workday(120).
  const { workday } = library.diary;

  // The day is tied to the words. The transcript speaks of a Friday, and settings.ts puts the
  // Friday run on the same workday(2). It also has to lie between two team meetings: the design
  // review at workday(5) plans to ask her, and the weekly planning at workday(1) already quotes
  // her two days as forty-eight hours. The questions in files.ts are added at 10:45, fifteen
  // minutes before this call begins. Move the call, and these have to move along.
  addRecording(library, {
    name: 'marguerite',
    title: 'Interview: Marguerite, Port Sainte-Anne',
    startedAt: workday(2, '11:00'),
    minutes: 26,
    tags: ['Interview', 'Waiting list'],
    isPinned: true,
    gist: 'She would use a waiting list from the first day, if people see that they are not forgotten.',
    transcript: `
      Mika: Thank you for taking the time on a Friday, of all days. Tell me about the whiteboard.
      Marguerite: The whiteboard! My assistant hates it. When we are full I write down the name and the length of the boat, and when somebody leaves early I start to call. Yesterday I called nine people for one berth.
      Mika: Nine calls for one berth. And who gets it in the end?
      Marguerite: Whoever picks up the phone. It is not fair, I know. The first on the list was on the water, so he did not hear it.
      Mika: How long would you wait for an answer, if you did not have to call?
      Marguerite: For a weekend, two hours. For a week in July, two days. Not longer, an empty berth is eighty euros a night.
      Mika: If people could see on their phone that they are, say, number three, would that help?
      Marguerite: They would stop calling to ask! Half of my calls are only that. Am I still on the list, Marguerite. Yes, you are still on the list, Philippe.
      Mika: Is there anything that would worry you about it?
      Marguerite: That a machine gives my best berth to somebody who stays one night. I want to say yes myself. At least in the beginning.
      Mika: So it suggests, and you decide.
      Marguerite: It suggests, I decide. And then it writes to the others that it is gone, because that is the call I like least.
      Mika: You have just designed it. Would you try it before everybody else, in May?
      Marguerite: If I may tell you when it is bad.
      Mika: That is exactly what I would like.`,
    notes: `## In her words

> Half of my calls are only that. Am I still on the list, Marguerite.

## What we learned

- One free berth costs nine phone calls, and whoever picks up first gets it.
- People should see their place in the queue. It stops the calls.
- For a weekend she waits two hours for an answer, for a week in July two days.
- The tool suggests, **she decides**. It also tells the others that the berth is gone.

## Next steps

- [ ] [Mika] will tell Elin: show the place in the queue
- [ ] [Mika] will invite Marguerite to the trial in May
`,
  });

  // Speech and notes are Japanese, but the speakers before the colon and the names in brackets
  // stay in Latin letters, so that "Sato" and "Mika" are spelled the same in both places. The
  // start belongs to the text: the first sentence says that it is still half past eight there,
  // which is the 08:30 given here. The ten berths and the first of next month return in the berth
  // agreement in files.ts, so a change to the terms has to be made in both.
  addRecording(library, {
    name: 'setouchi',
    title: 'セトウチマリーナ 打ち合わせ',
    startedAt: workday(3, '08:30'),
    minutes: 23,
    tags: ['Setouchi'],
    gist: '来月から10区画で試験運用を始める。請求書は適格請求書の形式が必要。',
    transcript: `
      Sato: おはようございます。朝早くからすみません、そちらはまだ八時半ですよね。
      Mika: おはようございます、佐藤さん。大丈夫です、コーヒーもありますから。デモはご覧いただけましたか。
      Sato: はい、昨日スタッフ全員で見ました。予約の画面はとても分かりやすかったです。ただ、請求書がこのままでは使えません。
      Mika: 適格請求書の登録番号ですね。
      Sato: そうです。登録番号と、税率ごとの合計が必要です。それがないと経理が受け取ってくれません。
      Mika: 分かりました。見本を一枚送っていただけますか。同じ形にします。
      Sato: 今日中にお送りします。それから、潮の満ち引きの表示は入りますか。うちは干満の差が三メートルあるので、船によっては入れない時間があります。
      Mika: 今はまだありません。でも、エンジニアのトマスが海図のデータを調べているところです。試験運用の間に相談させてください。
      Sato: ぜひお願いします。始めるなら、来月の一日から十区画ではどうでしょう。
      Mika: 十区画なら、ちょうどいいですね。使い方の説明は私がオンラインでします。
      Sato: うちの若いスタッフは大丈夫ですが、船長が七十二歳でして。
      Mika: では船長のために、紙の説明書も一枚作ります。
      Sato: それは喜びます。ありがとうございます。`,
    notes: `## 決まったこと

- 来月1日から**10区画**で試験運用を始める。
- 説明は [Mika] がオンラインで行い、船長のために紙の説明書を1枚用意する。

## 必要なもの

- 請求書に登録番号と税率ごとの合計を入れる。
- 潮の満ち引きの表示。干満の差は3メートル。試験運用の間に相談する。

## 次にすること

- [ ] [Sato] が請求書の見本を送る
- [ ] [Mika] が紙の説明書を作る
`,
  });

  // This call comes before the one about winter prices, although both have the tag Customer and
  // stand side by side: workday(7) is a working day earlier than workday(6). It sets the range for
  // the later decision, 30 to 40 euros per season, and the 36 euros decided there lie inside it.
  // One box is ticked and one is open, so the notes show finished and unfinished work together.
  addRecording(library, {
    name: 'fjordhamn',
    title: 'Fjordhamn: thinking about leaving',
    startedAt: workday(7, '13:15'),
    minutes: 18,
    tags: ['Customer'],
    gist: 'They like the tool and not the price. What they miss most is a price for boats that stay the winter.',
    transcript: `
      Ingrid: I wanted to tell you myself and not in a form. We are thinking about going back to the old system.
      Mika: I am glad you call. What would you do better there?
      Ingrid: Nothing would be better, it would be cheaper. From October to April we have sixty boats on land, and for those we pay as if they were guests every night.
      Daniel: So the summer is worth it, and the winter is not.
      Ingrid: Exactly that. I cannot explain it to my board. Sixty boats that do not move, and a bill that does.
      Mika: I understand your board. What would be a fair price for a boat that stands on land?
      Ingrid: Something per season, not per night. Thirty euros, maybe forty.
      Mika: I cannot promise it on the phone, but I will come back to you with a proposal within two weeks. Can you wait that long?
      Ingrid: Two weeks, yes. My board meets at the end of the month.
      Daniel: And if you like, I help you with the lists for the winter. You should not type sixty boats.
      Ingrid: That alone would make me stay until Christmas.`,
    notes: `## Why

From October to April 60 boats stand on land, and each is billed as a guest every night. Her board doesn't accept that.

## What would help

- A price **per season** for boats on land. She thinks of 30 to 40 euros.
- Help with the lists for the winter.

## Next steps

- [ ] [Mika] will send a proposal within two weeks, before her board meets
- [x] [Daniel] imports the 60 boats
`,
  });

  // The figures in speech, gist and table have to agree. 250 boats that are paid for and 160 that
  // would be added make the 410 of the transcript. 160 boats at 36 euros are 5,760, which the
  // table rounds to 6,000. A loss of 9,000 and a gain of 6,000 leave the three thousand that are
  // said to keep eight harbours. The empty first cell in the head of the table stands above the
  // row names, and without it the columns would shift.
  addRecording(library, {
    name: 'winter prices',
    title: 'Prices for winter storage',
    startedAt: workday(6, '10:30'),
    minutes: 21,
    tags: ['Planning', 'Customer'],
    gist: '36 euros for each boat and season. It costs a little now and keeps eight harbours.',
    transcript: `
      Daniel: I went through all accounts. Eight harbours have boats on land in winter, four hundred and ten boats altogether. Four of the eight have complained.
      Mika: And what do we earn with those boats today?
      Daniel: On paper a lot. In truth three harbours simply do not enter them, so we earn nothing and they do not have a list.
      Mika: So a lower price could even bring more. What if it is thirty-six for the season, from October to April?
      Daniel: Then we lose about nine thousand with those who pay today, and win six with those who do not. And nobody leaves.
      Mika: Three thousand to keep eight harbours. That is the cheapest thing we do this year. Let Codex make the table with the numbers for each harbour, and I write the proposal for Ingrid.
      Daniel: May I tell the other seven?
      Mika: After Ingrid has seen it. She asked first.`,
    notes: `## Decided

**36 euros** for each boat on land and season, from October to April.

## The numbers

| | boats | a year |
|---|---|---|
| Harbours that pay today | 250 | −9,000 € |
| Harbours that would begin | 160 | +6,000 € |

## Next steps

- [ ] [Mika] will write the proposal for Ingrid
- [ ] [Daniel] tells the other seven harbours afterwards
`,
  });

  // The entry in unnamed is spelled exactly like the speaker before the colon in the transcript.
  // In people.ts the candidate has no voice samples, so her count there comes out as 0. The notes
  // point into the recording with times in minutes and seconds, and these must stay below its
  // length: the last one, 24:38, fits into 34 minutes. Whoever shortens the recording has to look
  // at them again.
  addRecording(library, {
    name: 'support lead',
    title: 'Second interview, support lead',
    startedAt: workday(10, '15:00'),
    minutes: 34,
    tags: ['Hiring'],
    unnamed: ['Rosa'],
    gist: 'Calm, curious, and has answered harbour radio for six years. We want to make an offer.',
    transcript: `
      Mika: Last time we talked about your work at the coastguard. What made you look for something new?
      Rosa: I answered the radio for six years. You are there on somebody's worst day, and you never learn how it ended. I would like to help people twice, so that the second time is easier.
      Daniel: Here is a mail from last week. We blanked out the name. What would you answer?
      Rosa: He writes in capitals because he has guests waiting on the pier. So first I would call him, and then write down what we did, so that he has it for the next time.
      Daniel: He did have guests on the pier.
      Rosa: You can hear it. There is no comma.
      Mika: What would you change in our help pages?
      Rosa: They explain the tool. I would begin with the day. Seven in the morning, what do I press. Friday at five, what do I press.
      Mika: When could you begin?
      Rosa: On the first, if you are quick. I have another offer until Wednesday.
      Mika: Then we will be quick.`,
    notes: `## Impression

Calm and curious. She answered harbour radio for six years and reads a mail for what stands between the lines.

> They explain the tool. I would begin with the day.

## Worth hearing again

- [3:42] Why she leaves the coastguard
- [13:57] How she answers a mail in capitals
- [24:38] What is wrong with our help pages

## Next steps

- [x] [Daniel] calls her reference
- [x] [Mika] will send the offer before Wednesday
`,
  });
}

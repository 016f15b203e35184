/** What the team of Halyard, which makes a booking tool for small marinas, talks about among itself. */
import type { Library } from '../library.ts';
import { addRecording } from '../recordings.ts';

/**
 * Adds seven recordings, listed from the newest to the oldest, that tell one story together with
 * the customer calls. Because they quote each other, a fact that changes in one often has to
 * change in others. Two names are used outside this file as well: settings.ts makes an id from
 * "weekly planning", and files.ts attaches the drawing to "design review". In the notes, square
 * brackets around a first name mark a person, spelled as before the colon in the transcript,
 * accents included.
 */
export function addTeamMeetings(library: Library): void {
  // Two ways to set a time: workday takes a number of working days and a time on the clock, while
  // minutesAgo counts back from now. A meeting that should belong to the present needs the second,
  // because a fixed time today could still lie ahead.
  const { workday, minutesAgo } = library.diary;

  // Began 52 minutes ago and lasted 6, so it has been over for 46 minutes whenever the account is
  // built. Both next steps are open, in keeping with a meeting that has only just ended. The
  // decision about the place in the queue is the question that the design review left open, and
  // the customer call named marguerite holds the answer that is mentioned here. If that call lost
  // its sentence about number three, the remark in this transcript would point to nothing.
  addRecording(library, {
    name: 'stand-up',
    title: 'Stand-up',
    startedAt: minutesAgo(52),
    minutes: 6,
    gist: 'The export is ready to try, and the calendar test is green again. Elin needs one decision today.',
    transcript: `
      Tomás: Morning. I finished the export last night, at least the part that people will see. It is on staging if anybody wants to break it.
      Priya: I will try it with the big account, the one with four thousand bookings. And the calendar test is green again, it was the clock change after all.
      Mika: Of course it was. Did it ever fail for a real customer?
      Priya: No, only on our machines, twice a year.
      Elin: I need one decision from you today, Mika. On the waiting list, do we show people their place in the queue or not? I drew both.
      Mika: My feeling is yes, but let me listen to Marguerite's call again, she said something about that. You will have it by three.
      Daniel: Nothing from my side except that Fjordhamn wrote back. They want to talk on Thursday.
      Mika: Good, they want to talk. I will take that one with you.`,
    notes: `## Today

- [Tomás] finished the CSV export. It is on staging.
- [Priya] tries it with the largest account. The calendar test is green again.
- [Elin] waits for a decision about the waiting list.
- Fjordhamn wants to talk on Thursday.

## Next steps

- [ ] [Mika] will decide by three whether people see their place in the queue
- [ ] [Priya] tries the export with 4,000 bookings
`,
  });

  // The notes hold a short and a long version, divided by two HTML comments that do not appear in
  // rendered Markdown. Both versions have their own next steps, three in the short one and four in
  // the long one, so a changed task has to be changed twice. The count at the top follows the
  // signs below it: two full circles and a half one make three decided, the empty one is the open
  // one. The four days for the calendar are three of work and one of testing. ownNotes is a plain
  // string, so its line break is written as an escape.
  addRecording(library, {
    name: 'weekly planning',
    title: 'Weekly planning',
    startedAt: workday(1, '10:00'),
    minutes: 31,
    tags: ['Team'],
    isPinned: true,
    gist: 'Release 2.4 goes out on Tuesday with the export and without the new calendar. The waiting list is next.',
    ownNotes:
      'Ask Marguerite whether she would try the waiting list in May.\nTomás looks tired. Talk to him about the on-call week.',
    transcript: `
      Mika: Let us start with the release, because everything else hangs on it. Tomás, are we still good for Tuesday?
      Tomás: For the export, yes. For the new calendar, honestly, no. It works, but on an old tablet it takes four seconds to open a month, and half of our harbour masters have old tablets.
      Mika: Four seconds is a coffee. Then it stays out. I would rather ship one thing that works than two that almost do.
      Elin: Can we at least take the new colours? They are done, and they make the free berths much easier to see.
      Tomás: The colours are a separate change. I can bring them over in an hour.
      Mika: Then colours yes, calendar no. Priya, what would it take to make it fast?
      Priya: We draw every berth for every day, also those that nobody can see. If we only draw what is on the screen it should be well under a second. I would say three days, and one for testing.
      Mika: So end of next week. Fine. Daniel, what do you hear from people?
      Daniel: Two things. Everybody wants the export before the season ends, because their accountants ask for it. And three harbours have asked about a waiting list now, in one week. Port Sainte-Anne keeps theirs on a whiteboard.
      Mika: I saw that whiteboard. There was a phone number on it without a name.
      Elin: I have a first drawing of the waiting list. It is four screens. I could show it tomorrow.
      Mika: Please do. What I do not want is that it becomes a second booking system. Somebody asks, somebody gets a place, that is it.
      Tomás: One thing we have to decide is what happens when a berth gets free and the first person does not answer. How long do we wait?
      Mika: Marguerite said two days. Let us begin with forty-eight hours, and the harbour can change it.
      Daniel: I would put that into the release notes as coming soon. It might keep Fjordhamn.
      Mika: No promises in release notes. But I will tell them myself. Tomás, will you write down what the release contains, and I make the text out of it?
      Tomás: You will have it this afternoon.
      Mika: And who is on call next week? It was you twice in a row.
      Priya: I can take it. I only need somebody to show me the payment alerts.
      Tomás: I will do that on Friday. Thank you.`,
    notes: `**3** decided · **1** open

● Release 2.4 · Tuesday
The CSV export and the new colours go out.

● New calendar · Later
Too slow on old tablets. [Priya] draws only what is on the screen; four days of work.

◐ Waiting list · Being designed
[Elin] shows four screens. Whoever is asked has 48 hours to answer, and a harbour can change that.

○ Fjordhamn · Open
They think about leaving. [Mika] talks to them.

<!--v:bs-->

## Next steps

- [ ] [Tomás] writes down what the release contains
- [ ] [Mika] will write the release notes
- [ ] [Priya] is on call next week, [Tomás] shows her the payment alerts

<!--v:f-->

## In detail

The new calendar opens a month in four seconds on the tablets that half of the harbour masters use, since it draws every berth for every day. [Mika] prefers one thing that works to two that almost do.

[Daniel] hears two wishes: the export before the end of the season, which accountants ask for, and a waiting list, from three harbours within a week. Port Sainte-Anne keeps theirs on a whiteboard.

The waiting list must not become a second booking system. Nothing of it is promised in the release notes.

## Next steps

- [ ] [Tomás] writes down what the release contains, this afternoon
- [ ] [Mika] will write the release notes
- [ ] [Priya] is on call next week; [Tomás] shows her the payment alerts on Friday
- [ ] [Mika] will tell Fjordhamn about the waiting list in person
`,
  });

  // The numbers explain each other: eleven interruptions at half an hour each are five and a half
  // hours, which is why two hours in one piece are missing. The notes keep the count and leave out
  // the personal opening of the talk, so whoever compares them with the transcript will not find
  // everything there. The free Thursday is an experiment, a month long in both the speech and the
  // notes, while the gist shortens it to "from now on".
  addRecording(library, {
    name: 'one to one',
    title: '1:1 with Tomás',
    startedAt: workday(4, '15:30'),
    minutes: 24,
    tags: ['Team'],
    gist: 'Tomás wants fewer interruptions and one day a week without meetings. Thursdays stay free from now on.',
    transcript: `
      Mika: How are you, really? You were online on Sunday.
      Tomás: I know. The alerts went off, and then I was there anyway. It is not the work, it is that I never get two hours in one piece.
      Mika: What takes them apart?
      Tomás: Questions. Good ones, mostly. But each costs me half an hour to get back in. I counted eleven on Wednesday.
      Mika: Eleven is a lot. What if we collect them, and you answer at two places in the day?
      Tomás: That would help. And I would like one day without meetings. Not for everybody, only for Priya and me.
      Mika: Thursday is the emptiest already. I will move the design review, then it is free. Shall we try it for a month?
      Tomás: A month is good. And I want to stop reviewing everything. Priya is ready to approve her own changes if the tests are green.
      Mika: Tell her that yourself, she will be glad. Is there something you would like to learn this year? You said maps, once.
      Tomás: Maps, yes. Depth charts, to be exact. There is an open data set for the whole coast, and nobody uses it in our kind of tool.
      Mika: Then take the first Thursday for it, and show us what you find.`,
    notes: `## What Tomás needs

- Two hours in one piece. He counted eleven interruptions on one day.
- A day without meetings for him and Priya.

## Agreed

- Thursdays are free of meetings, for a month at first.
- Questions are collected and answered twice a day.
- Priya approves her own changes when the tests are green.

## Next steps

- [ ] [Mika] will move the design review away from Thursday
- [ ] [Tomás] looks into open depth charts on the first free Thursday
`,
  });

  // The file with the drawing names this recording as its session, so the name must not change
  // alone. What is said here is what the drawing shows: three screens, the button on the first,
  // then one sentence instead of a form, then the place in the queue. The boat in the example,
  // Cormoran, also appears in the bookings, in the vocabulary and in the notes about a harbour
  // master in people.ts. The place in the queue stays open on purpose in these notes, because the
  // stand-up still asks for that decision.
  addRecording(library, {
    name: 'design review',
    title: 'Design review: waiting list',
    startedAt: workday(5, '14:00'),
    minutes: 27,
    tags: ['Waiting list'],
    gist: 'Four screens become three. Asking for a place takes one sentence and a boat length.',
    transcript: `
      Elin: I will go through it as somebody with a boat who wants a berth in July. First screen, the harbour is full, and there is one button, tell me when something is free.
      Mika: Good words. Not join our waiting list.
      Elin: Exactly, nobody wants to join a list. Second screen, it asks for the length of the boat and the dates. Third, it says you are number four. Fourth, the harbour's side, where they see who asked.
      Daniel: People will lie about the length. They always do. Half a metre, at least.
      Elin: We know the length of everybody who was there before, so we can fill it in.
      Mika: Do we need the second screen at all then? If we know the boat, it could just be a sentence. For Cormoran, nine metres, in July. And you can change the words that are underlined.
      Elin: Oh, I like that. Then it is three screens.
      Priya: What does number four mean if number one to three have much bigger boats? They may never get the berth that I could take.
      Elin: That is the question. We could say how likely it is instead of a number.
      Mika: Careful, likely is a promise. Draw both, with the number and without, and we ask three harbours.
      Daniel: I can ask Marguerite. She will tell you what she thinks before you have finished the question.`,
    notes: `## Decided

- The button says "Tell me when something is free".
- The second screen goes. One sentence takes its place: *For Cormoran, 9 m, in July*, with words that can be changed.

## Open

- Do people see their place in the queue? A smaller boat may be served before a larger one.

## Next steps

- [ ] [Elin] draws both versions
- [ ] [Daniel] asks three harbours, Marguerite first
`,
  });

  // The times and counts have to add up. From 9:10 to 9:50 are the forty minutes of the gist, and
  // the eleven people are nine who were relaxed, one who drove home and one who wants his money
  // back. The notes turn the spoken "ten past nine" into 9:10 and work out the end, which nobody
  // says aloud. All three next steps are ticked, so this recording shows a meeting with nothing
  // left to do, in contrast to the open lists of the planning and the design review.
  addRecording(library, {
    name: 'incident review',
    title: 'What happened on Saturday: double bookings',
    startedAt: workday(9, '11:00'),
    minutes: 22,
    tags: ['Team'],
    gist: 'Eleven berths were booked twice within forty minutes, because two servers did not know of each other.',
    transcript: `
      Tomás: I will tell it in the order in which it happened. At ten past nine we restarted one of the two servers. It came back with an old list of free berths, and for forty minutes it sold berths that the other one had sold already.
      Mika: How many people?
      Tomás: Eleven berths, so eleven people who had a confirmation and no place. Daniel called all of them.
      Daniel: Nine were relaxed, they had a drink and took another berth. One drove home. One wants his money back and the diesel too.
      Mika: Give him both. What did we see on our side?
      Priya: Nothing, and that is what bothers me. Both servers were healthy. We only noticed because a harbour master phoned.
      Tomás: The repair is small. A berth is checked once more at the moment of payment, by the database and not by the server. I wrote it on Sunday, and there is a test that books the same berth a thousand times at once.
      Mika: And so that we notice it ourselves?
      Priya: A check every minute that no berth has two bookings for one night. If it finds one, somebody's phone rings.
      Mika: Good. I write to the eleven people today. No excuses in it, just what happened and that it cannot happen again.`,
    notes: `## What happened

At 9:10 one of two servers came back with an old list of free berths. Until 9:50 eleven berths were sold twice. A harbour master phoned; our own checks saw nothing.

## What has changed

- The database checks a berth once more at the moment of payment.
- Every minute a check looks for berths with two bookings for one night.

## Next steps

- [x] [Daniel] calls everybody
- [x] [Mika] will write to the eleven people
- [x] [Priya] adds the check
`,
  });

  // Two other files build on this talk. The nine minutes of the tests are the reason for the work
  // that reply-facts.ts hands to an agent, and its source carries the title of this recording. The
  // agreement to put decisions together on Fridays matches the weekly automation in settings.ts,
  // which runs on Fridays at 16:00. The notes have no check boxes: what was agreed is a habit and
  // not a task that somebody could finish. All five of the team speak once in turn before the talk
  // becomes a conversation.
  addRecording(library, {
    name: 'retrospective',
    title: 'Retrospective',
    startedAt: workday(12, '16:00'),
    minutes: 28,
    tags: ['Team'],
    gist: 'Good: fewer things at once. To change: decisions get lost between chat, calls and the hallway.',
    transcript: `
      Elin: Everybody has two minutes, one good thing, one thing to change. I begin. Good, I finished a thing before the next one started, for the first time this year. To change, I hear about decisions by accident.
      Priya: Good, nobody asked me for an estimate in the middle of something. To change, our tests take nine minutes, and I make tea every time.
      Daniel: Good, the harbours notice that we are quicker. To change, I would like to know what is in a release before customers do.
      Tomás: Good, Saturday was bad, but the way we dealt with it was good. To change, the same as Elin. Three of us decided about the colours, in three places.
      Mika: Good, I laughed a lot this month. To change, it is me, I think. I decide things on the phone while walking, and then nobody knows. From now on every decision ends up in the notes of a meeting, also if the meeting was two people on a pier.
      Elin: And somebody reads them out on Monday?
      Mika: Noriva can put them together on Friday, and I read them out on Monday. If it takes longer than three minutes, we decide too much.`,
    notes: `## Good

Fewer things at once. Harbours notice that we are quicker. Saturday was handled well.

## To change

- Decisions get lost between chat, calls and the hallway.
- The tests take nine minutes.
- Daniel learns what is in a release too late.

## Agreed

Every decision goes into the notes of a meeting. They are put together on Fridays, and [Mika] reads them out on Mondays.
`,
  });

  // The oldest of the team meetings, and the one the others follow from: the export, the waiting
  // list and the trial that are planned here come up again in later recordings, and so does the
  // calendar that is put off. The ten harbours of the gist are the one that asked for a trial and
  // the nine behind it. They are not the ten berths of the customer call setouchi, which is about
  // that first harbour alone. The notes give the two weeks for the export but not the three for
  // the invoices, which are found only in the transcript.
  addRecording(library, {
    name: 'quarter',
    title: 'Three months ahead',
    startedAt: workday(24, '09:30'),
    minutes: 41,
    tags: ['Planning'],
    gist: 'Three goals until the end of the season: export, waiting list, and ten harbours in Japan.',
    transcript: `
      Mika: I would like us to leave this room with three things and not with thirteen. What would make the biggest difference to a harbour master in August?
      Daniel: Not typing everything twice. They write the booking into our tool, and then into a table for the accountant.
      Tomás: So an export. That is two weeks, with everything around it.
      Mika: That is one. What else?
      Elin: People who call because everything is full. Port Sainte-Anne gets forty calls on a Friday, and every one of them ends with a no.
      Mika: A waiting list. Two. The third one is mine. Setouchi Marina have asked for a trial, and behind them there are nine more along the inland sea. It means Japanese, and it means invoices that look different.
      Priya: The texts are all in one place since spring. The invoices are more work, I would say three weeks.
      Mika: Is there anything that we would have to stop for this?
      Tomás: The new calendar would come later. And the app for the watch, which nobody has asked for except us.
      Mika: Goodbye, watch. Then it is export, waiting list, Setouchi. I write it on the wall.`,
    notes: `## Until the end of the season

1. **Export** for accountants. Two weeks.
2. **Waiting list** for full harbours.
3. **Setouchi**: one trial, and nine more harbours behind it. Japanese texts, and invoices in their form.

## Not now

The new calendar comes later. There will be no app for watches.
`,
  });
}

/*
 * Fills the library with files of many types, so that the account has something to list, open and
 * preview. The content comes from four places: text written here, a PDF built from lines, a table
 * and a picture that are computed, and finished files fetched by name through sample. Each goes to
 * addFile together with its type and a time from the diary. Two files name a recording as their
 * session, and that name must match the one given to addRecording in the neighbouring files.
 */
import { encodePng } from '../../../png.ts';
import { addFile, type Library } from '../library.ts';
import { pdf } from '../pdf.ts';
import { sample } from './samples.ts';

/**
 * A missing sample makes sample throw, and nothing here catches it. The files after that call are
 * then not added, and the error reaches whoever builds the account.
 */
export function addFiles(library: Library): void {
  // The two helpers count in opposite directions: the past is a positive number for workday and a
  // negative one for day.
  const { workday, day } = library.diary;

  addFile(library, {
    name: 'Release 2.4.md',
    mimeType: 'text/markdown',
    addedAt: workday(1, '15:40'),
    tags: ['Release 2.4'],
    content: `# Release 2.4

Written by Tomás, ${day(-1)}

## In it

- **CSV export** of all bookings, above the list. Columns: boat, berth, from, nights, price.
- **New colours** for free, asked-for and taken berths. Tested outside at noon.

## Not in it

- The new calendar. It needs four seconds for a month on old tablets.

## Before it goes out

- [x] Export with 4,000 bookings
- [x] Colours for people who can't tell red from green
- [ ] Tell the eight harbours that use the old export
`,
  });
  addFile(library, {
    name: 'Bookings last month.csv',
    mimeType: 'text/csv',
    addedAt: workday(2, '10:31'),
    tags: ['Release 2.4'],
    content: bookings(library),
  });
  // Each string is one line of the page. The gap between the two signatures is made of spaces
  // inside a single string, so its width depends on the font that pdf uses.
  addFile(library, {
    name: 'Berth agreement Setouchi.pdf',
    mimeType: 'application/pdf',
    addedAt: workday(3, '16:12'),
    tags: ['Setouchi'],
    content: pdf([
      'Berth agreement for the trial',
      '',
      'Between Halyard and Setouchi Marina',
      '',
      '1. The trial begins on the first of next month and lasts three months.',
      '2. It covers ten berths. The marina chooses which.',
      '3. Halyard asks for no money during the trial.',
      '4. Both sides may end it at any time, with one mail.',
      '5. The bookings belong to the marina, which can take them along as a table.',
      '',
      'Mika Aoyama                                        Sato Ken',
    ]),
  });
  // Added at 13:48, twelve minutes before the design review begins at 14:00 on the same
  // workday(5).
  addFile(library, {
    name: 'Waiting list, three screens.png',
    mimeType: 'image/png',
    addedAt: workday(5, '13:48'),
    session: 'design review',
    isAttachment: true,
    tags: ['Waiting list'],
    content: threeScreens(),
  });
  addFile(library, {
    name: 'Questions for Marguerite.md',
    mimeType: 'text/markdown',
    addedAt: workday(2, '10:45'),
    session: 'marguerite',
    content: `# Questions for Marguerite

1. What is on the whiteboard, and who may write on it?
2. What happens when a berth gets free?
3. Who is disappointed most often?
4. What must a machine never decide?
`,
  });
  // From here on the name shown to the user and the name in `samples/` are separate. The first can
  // change freely, while the second must match a file in that folder to the letter.
  addFile(library, {
    name: 'Fjordhamn at seven.jpg',
    mimeType: 'image/jpeg',
    addedAt: workday(4, '08:12'),
    tags: ['Fjordhamn'],
    content: sample('harbour.jpg'),
  });
  addFile(library, {
    name: 'Winter storage.pdf',
    mimeType: 'application/pdf',
    addedAt: workday(4, '11:05'),
    tags: ['Fjordhamn'],
    content: sample('winter-storage.pdf'),
  });
  addFile(library, {
    name: 'How to find your berth.html',
    mimeType: 'text/html',
    addedAt: workday(6, '17:20'),
    content: sample('berths.html'),
  });
  addFile(library, {
    name: 'Fog horn.mp3',
    mimeType: 'audio/mpeg',
    addedAt: workday(8, '07:41'),
    content: sample('fog-horn.mp3'),
  });
  addFile(library, {
    name: 'Berths from above.webm',
    mimeType: 'video/webm',
    addedAt: workday(8, '14:02'),
    tags: ['Setouchi'],
    content: sample('berths.webm'),
  });
  addFile(library, {
    name: 'Berth prices.xlsx',
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    addedAt: workday(6, '10:12'),
    tags: ['Setouchi'],
    content: sample('berth-prices.xlsx'),
  });
  addFile(library, {
    name: 'Welcome letter.docx',
    mimeType: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    addedAt: workday(7, '09:30'),
    tags: ['Setouchi'],
    content: sample('welcome-letter.docx'),
  });
  addFile(library, {
    name: 'Old exports.zip',
    mimeType: 'application/zip',
    addedAt: workday(9, '16:44'),
    content: sample('old-exports.zip'),
  });
  addFile(library, {
    name: 'price_of_stay.py',
    mimeType: 'text/x-python',
    addedAt: workday(9, '11:27'),
    content: sample('price-of-stay.py'),
  });
  addFile(library, {
    name: 'harbours.json',
    mimeType: 'application/json',
    addedAt: workday(9, '11:25'),
    content: sample('harbours.json'),
  });
}

/**
 * Computes 28 rows without chance, so the same diary gives the same table. The steps 3 and 7 share
 * no divisor with 7 boats and 30 numbers, so every boat comes up four times and no berth twice.
 * Boat and nights both repeat after seven rows, which gives a boat the same length of stay each
 * time. Place 5 is 15 % 7 = 1, "Mary, Mary", in berth C15 from day(-35), for 5 nights and 240.
 */
function bookings({ diary }: Library): string {
  const boats = [
    'Cormoran',
    'Mary, Mary',
    'Vento Norte',
    'Alba II',
    'Klabautermann',
    '瀬戸の風',
    'Petit Prince',
  ];
  const rows = Array.from({ length: 28 }, (_, place) => {
    const boat = boats[(place * 3) % boats.length] ?? '';
    const nights = 1 + ((place * 5) % 7);
    const berth = `${'ABC'[place % 3]}${10 + ((place * 7) % 30)}`;
    // A name with a comma needs quotes, or it would spread over two columns. Quotes inside a name
    // are not doubled, which CSV would ask for; none of the seven names has one.
    return [boat.includes(',') ? `"${boat}"` : boat, berth, diary.day(place - 40), nights, nights * 48].join(
      ',',
    );
  });
  return `boat,berth,from,nights,price\n${rows.join('\n')}\n`;
}

/**
 * left counts from the left edge of its screen and may be negative, as in the frame. top counts
 * from the upper edge of the whole picture.
 */
type Box = readonly [left: number, top: number, width: number, height: number, colour: number];

/** As the bytes of a pixel lie in memory: alpha, blue, green, red. */
const PAPER = 0xfff1f5f6;
const SCREEN = 0xffffffff;
const INK = 0xff604e46;
const FAINT = 0xffe0d9d6;
/**
 * Read from the back, this is red 3f, green 9c and blue 6c, or #3f9c6c. The leading ff makes it
 * opaque.
 */
const GREEN = 0xff6c9c3f;

/** Elin's drawing: a full harbour with its button, the sentence that asks, and the place in the queue. */
function threeScreens(): Buffer {
  const [width, height] = [720, 440];
  // Four berths in a row, three rows. Place 5 lands at left 62 and top 150. The last column ends
  // at 180, which leaves the same 20 pixels on the right as on the left.
  const berths = Array.from({ length: 12 }, (_, place): Box => {
    return [20 + (place % 4) * 42, 100 + Math.floor(place / 4) * 50, 34, 40, FAINT];
  });
  const button: Box = [20, 340, 160, 36, GREEN];
  const screens: Box[][] = [
    [...berths, button],
    [[20, 120, 150, 10, INK], [20, 142, 90, 10, GREEN], [20, 164, 130, 10, INK], button],
    [
      [70, 120, 60, 60, GREEN],
      [40, 204, 120, 10, INK],
      [60, 224, 80, 8, FAINT],
    ],
  ];

  const pixels = new Uint32Array(width * height).fill(PAPER);
  screens.forEach((content, screen) => {
    // The order matters, since later boxes cover earlier ones. The grey box is two pixels larger
    // on each side than the white one, and what stays visible of it is the border.
    const frame: Box[] = [
      [-2, 38, 204, 364, FAINT],
      [0, 40, 200, 360, SCREEN],
      [20, 64, 110, 12, INK],
    ];
    for (const [left, top, boxWidth, boxHeight, colour] of [...frame, ...content]) {
      for (let row = top; row < top + boxHeight; row += 1) {
        // Screens begin at 40, 260 and 480. The button on the second one starts in row 340 at 340
        // * 720 + 40 + 220 + 20 = 245,080. Nothing is clipped, so a box that is too wide would run
        // on into the next row.
        const from = row * width + 40 + screen * 220 + left;
        pixels.fill(colour, from, from + boxWidth);
      }
    }
  });
  // Looks at the same memory as bytes, without a copy. Red comes first only on a little-endian
  // machine, which is what the order in the colours above counts on.
  return encodePng({ width, height, data: new Uint8Array(pixels.buffer) });
}

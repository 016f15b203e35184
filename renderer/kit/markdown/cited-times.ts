/** Clock times in a reply about a live meeting, as buttons that lead to what was said then. */
import type { Token } from 'markdown-it';
import { systemClock } from '../formats/date-fields.ts';
import { chip, inlineRule, textToken } from './inline-rule.ts';
import { button } from './markup.ts';

/** "[2:30 p.m.]", "下午2:30", "14:30": brackets, day period before or after, hour and minute. */
const CLOCK_TIME =
  /(\[\s*)?(上午|下午|午前|午後)?(?<![\d:])(\d{1,2}):(\d{2})(?![\d:])(?:\s?([ap])(?:m\b|\.m\b\.?))?(\s*\])?/gi;

const AFTERNOON = ['p', '下午', '午後'];

export const citeTimes = inlineRule('cited_times', ({ citedTimes }) => {
  if (!citedTimes) return undefined;
  return (children) => {
    let inLink = false;
    return children.flatMap((token) => {
      if (token.type === 'link_open') inLink = true;
      if (token.type === 'link_close') inLink = false;
      return token.type === 'text' && !inLink ? withCitedTimes(token, citedTimes) : [token];
    });
  };
});

function withCitedTimes(token: Token, cited: ReadonlySet<string>): Token[] {
  const text = token.content;
  const result: Token[] = [];
  let end = 0;
  for (const match of text.matchAll(CLOCK_TIME)) {
    const [whole, opening = '', before, hour, minute = '', after, closing = ''] = match;
    const period = after?.toLowerCase() ?? before;
    const isAfternoon = period === undefined ? undefined : AFTERNOON.includes(period);
    const keys = citeKeys(Number(hour), minute, isAfternoon);
    const key = keys.find((each) => cited.has(each));
    if (!key) continue;
    // A bracket without its partner belongs to the words around.
    const isPair = opening !== '' && closing !== '';
    const start = match.index + (isPair ? 0 : opening.length);
    if (start > end) result.push(textToken(text.slice(end, start)));
    result.push(chip(button({ 'data-clock': key }, shownAt(key))));
    end = match.index + whole.length - (isPair ? 0 : closing.length);
  }
  if (result.length === 0) return [token];
  return end < text.length ? [...result, textToken(text.slice(end))] : result;
}

/** How a transcript's lines are found by their time: "9:05", "14:30". */
export function clockKey(date: Date): string {
  return keyFor(date.getHours(), String(date.getMinutes()).padStart(2, '0'));
}

function keyFor(hour: number, minute: string): string {
  return `${hour}:${minute}`;
}

/** The times that may be meant, the likeliest first. */
export function citeKeys(hour: number, minute: string, isAfternoon?: boolean): string[] {
  if (hour > 23) return [];
  if (isAfternoon !== undefined) return [keyFor((hour % 12) + (isAfternoon ? 12 : 0), minute)];
  const hours = hour >= 1 && hour <= 11 ? [hour, hour + 12] : [hour];
  return hours.map((each) => keyFor(each, minute));
}

export function shownAt(key: string): string {
  const [hour, minute] = key.split(':').map(Number);
  return systemClock(new Date(2026, 0, 1, hour, minute));
}

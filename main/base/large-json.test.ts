import { expect, test } from 'vitest';
import { readLargeJson } from './large-json.ts';

const STRETCHES = [1, 7, 40];
const parse = (json: string, stretch: number) => readLargeJson(new Response(json), stretch);

test.each([
  '{"files":[{"id":1,"tags":["a","b"]},{"id":2}],"ids":[1,2,3],"none":[],"mark":"m"}',
  '{"a]":"[,","list":["],[","\\"],","\\\\",{"}":"{"},[[1,2],[3]]],"nested":{"list":[1,2]}}',
  '{ "list" : [ "Ärger" , "会議 😀" ,\n null ] , "list" : [ 1 , 2 ] }',
  '{"__proto__":[1,2,3],"other":[ ]}',
  '[[1,2],{"list":[3,4]}]',
])('wherever it is cut, %s reads as the platform reads it', async (json) => {
  for (const stretch of STRETCHES) {
    expect(JSON.stringify(await parse(json, stretch))).toBe(JSON.stringify(JSON.parse(json)));
  }
});

test.each([
  '{"list":[1,2,3',
  '{"list":[1,2,3]',
  '{"list":[{"a":"b},2]}',
  '{"list":[1 2,3]}',
  '{"list":[1,2,]}',
  '{"list":[1, ,2]}',
  '{"list":[ ,1]}',
  '{"list":[1,\ufeff2]}',
])('an answer that broke off or is damaged fails: %s', async (json) => {
  for (const stretch of STRETCHES) await expect(parse(json, stretch)).rejects.toThrow(SyntaxError);
});

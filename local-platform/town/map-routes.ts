import { notFound, Reply, type Call, type Route } from '../server/http.ts';
import { createStyle, morlen, type Town } from './index.ts';

const tile = (kind: 'tile' | 'numbers') => (call: Call) => {
  const [z, x, y] = ['z', 'x', 'y'].map((name) => Number.parseInt(call.params[name], 10));
  if ([z, x, y].some(Number.isNaN)) throw notFound();
  const town: Town = morlen();
  const bytes = town[kind](z, x, y);
  const headers = { 'content-type': 'application/x-protobuf', 'cache-control': 'max-age=86400' };
  // Empty land: an answer without content, not a failure.
  return bytes
    ? new Reply(bytes, { ...headers, 'content-encoding': 'gzip' })
    : new Reply('', headers, 204);
};

export const mapRoutes: readonly Route[] = [
  ['GET', '/map/style.json', (call) => createStyle(`${call.origin}/map`)],
  ['GET', '/map/tiles/:z/:x/:y', tile('tile')],
  ['GET', '/map/numbers/:z/:x/:y', tile('numbers')],
];

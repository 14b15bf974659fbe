import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';

import { stateOf } from '../state/platform-state.ts';
import {
  matchRoute,
  notFound,
  readBody,
  Refusal,
  Reply,
  send,
  type Call,
  type Route,
} from './http.ts';
import { staticFile } from './static-files.ts';

/** Built apps by the path under which they are served. */
export type Sites = Readonly<Record<string, string>>;

const STATE_COOKIE = /(?:^|;\s*)pendo-state=([^;]+)/;

export function createPlatform(routes: readonly Route[], sites: Sites = {}): Server {
  return createServer((request, response) => {
    answer(request, response, routes, sites).catch((error: unknown) => {
      if (error instanceof Refusal) {
        const { status, errorMessageKey, params } = error;
        const body = errorMessageKey ? { errorMessageKey, params, errorMessage: null } : null;
        send(request, response, json(body, status));
      } else {
        console.error(`${request.method} ${request.url}`, error);
        send(request, response, json({ errorMessageKey: 'UNKNOWN_ERROR' }, 500));
      }
    });
  });
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  routes: readonly Route[],
  sites: Sites,
): Promise<void> {
  const { method = 'GET' } = request;
  const url = new URL(`http://platform${request.url}`);
  const cookie = STATE_COOKIE.exec(request.headers.cookie ?? '')?.[1];
  // Pages of other companies lie on another host, where the cookie does not reach.
  const state = stateOf(url.searchParams.get('world') ?? cookie ?? 'default');
  // The phone build asks from "/phone/", where its shell lies beside it.
  const path = url.pathname.replace(/^\/phone\/(cordova\.js)$/, '/$1');
  const call: Omit<Call, 'params' | 'body'> = {
    method,
    path,
    query: url.searchParams,
    headers: request.headers,
    state,
    origin: `http://${request.headers.host}`,
  };

  const route = matchRoute(routes, method === 'HEAD' ? 'GET' : method, path);
  if (path.startsWith('/platform')) {
    if (!route) throw notFound();
    send(
      request,
      response,
      await route.handler({ ...call, params: route.params, body: await readBody(request) }),
    );
    return;
  }

  const trouble = state.troubles.strike(method, path);
  const isPage = !route && !path.startsWith('/corvane/');
  if (isPage && trouble.status === undefined && !trouble.never && !trouble.cut) {
    const file = site(sites, path);
    if (!file) throw notFound();
    if (trouble.delay) await wait(trouble.delay);
    send(request, response, file);
    return;
  }

  const body = await readBody(request);
  state.remember({
    time: state.now().toISOString(),
    method,
    path,
    query: Object.fromEntries(url.searchParams),
    headers: request.headers,
    body,
  });
  if (trouble.delay) await wait(trouble.delay);
  if (trouble.never) return;
  if (trouble.cut === 'before') return void response.destroy();
  if (trouble.expired) throw new Refusal(401);
  if (trouble.status !== undefined || trouble.body !== undefined) {
    send(request, response, json(trouble.body ?? null, trouble.status ?? 200));
    return;
  }
  if (!route) throw notFound();
  const result = await route.handler({ ...call, params: route.params, body });
  if (trouble.cut === 'after') return void response.destroy();
  send(request, response, result);
}

function site(sites: Sites, path: string): Reply | null {
  const base = Object.keys(sites)
    .filter((prefix) => path.startsWith(prefix))
    .sort((a, b) => b.length - a.length)[0];
  return base ? staticFile(sites[base], path.slice(base.length)) : null;
}

function json(body: unknown, status: number): Reply {
  return new Reply(
    typeof body === 'string' ? body : JSON.stringify(body),
    { 'content-type': 'application/json; charset=utf-8', 'cache-control': 'no-store' },
    status,
  );
}

import { invalid, type Call, type Route } from '../server/http.ts';
import { RECORDS, REQUESTS, type RequestDescription } from './requests.ts';

const API = '/corvane/rest/';

/** Returns the fields or parameters of a description, each with the name of its record, if it has one. */
function parse(description: string): Map<string, string | undefined> {
  const fields = new Map<string, string | undefined>();
  for (const word of description.split(' ')) {
    const [name, record] = word.split(':') as [string, string?];
    if (name in RECORDS) parse(RECORDS[name]).forEach((inner, field) => fields.set(field, inner));
    else fields.set(name, record);
  }
  return fields;
}

/** Returns the first field that the description doesn't have, as in "startLocation.floor". */
function unknownField(value: unknown, description: string): string | null {
  if (typeof value !== 'object' || value === null) return null;
  if (Array.isArray(value)) {
    return value.reduce(
      (found: string | null, one) => found ?? unknownField(one, description),
      null,
    );
  }
  const fields = parse(description);
  for (const [name, content] of Object.entries(value)) {
    const record = fields.get(name);
    if (!fields.has(name)) return name;
    const inner = record && unknownField(content, record);
    if (inner) return `${name}.${inner}`;
  }
  return null;
}

function findProblem({ query, body }: Call, description: RequestDescription): string | null {
  const names = description.query?.split(' ') ?? [];
  const parameter = [...query.keys()].find((name) => !names.includes(name));
  if (parameter) return `"${parameter}" is no parameter`;
  const field = description.content ? null : unknownField(body, description.body ?? '');
  return field && `"${field}" is no field of the body`;
}

/** Rejects requests that aren't described in `REQUESTS`, and keeps the reasons for end-to-end tests. */
export function withChecks(routes: readonly Route[]): Route[] {
  return routes.map((route) => {
    const [method, path, handler] = route;
    if (!path.startsWith(API)) return route;
    const name = `${method} ${path.slice(API.length)}`;
    const description = REQUESTS[name];
    if (!description) throw new Error(`Describe "${name}" in REQUESTS`);
    const check = (call: Call) => {
      const problem = findProblem(call, description);
      if (!problem) return handler(call);
      call.state.rejections.push(`${name}: ${problem}`);
      throw invalid(problem);
    };
    return [method, path, check];
  });
}

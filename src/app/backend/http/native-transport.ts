import { HttpErrorResponse, HttpEvent, HttpRequest, HttpResponse } from '@angular/common/http';
import { Observable } from 'rxjs';

import { NativeRequest, shell } from '../../core/device/shell';

const WITH_BODY = ['PUT', 'POST', 'PATCH'];

/** Phone build only: sends a request past the web view, which on iOS may not reach other hosts. */
export function sendNative(request: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
  return new Observable((subscriber) => {
    const url = completeAddress(request.urlWithParams);
    shell().http.sendRequest(
      url,
      nativeOptions(request),
      ({ data, status, statusText }) => {
        subscriber.next(new HttpResponse({ body: data, status, statusText, url }));
        subscriber.complete();
      },
      ({ error, status, statusText }) =>
        subscriber.error(new HttpErrorResponse({ error: parsed(error), status, statusText, url })),
    );
  });
}

function nativeOptions(request: HttpRequest<unknown>): NativeRequest {
  const headers = Object.fromEntries(
    request.headers.keys().map((name) => [name, request.headers.get(name) ?? '']),
  );
  if (request.responseType === 'json') headers['Accept'] = 'application/json';
  // A bare text is no JSON, which the shell would call everything.
  if (typeof request.body === 'string') headers['content-type'] = 'text/plain';
  return {
    method: request.method.toLowerCase(),
    responseType: request.responseType,
    headers,
    ...(WITH_BODY.includes(request.method) && { data: request.body ?? {}, serializer: 'json' }),
  };
}

/** Encodes what an address can't hold and leaves what is already encoded. */
export function completeAddress(url: string): string {
  return encodeURI(url).replace(/%25([0-9a-f]{2})/gi, '%$1');
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';

const LONG_AGO = 'Tue, 01 Jan 2019 00:00:00 GMT';

/**
 * Starts a proxy for the platform whose responses have a `last-modified` date but no `cache-control` header,
 * so that browsers cache them. Returns its address and a function that stops it.
 */
export async function startCachingProxy(
  platformUrl: string,
): Promise<{ address: string; end(): void }> {
  const server = createServer((browserRequest, browserResponse) => {
    const { method, headers } = browserRequest;
    const platformRequest = request(
      new URL(browserRequest.url!, platformUrl),
      { method, headers },
      (platformResponse) => {
        const headersWithoutCaching = { ...platformResponse.headers };
        if (browserRequest.url!.startsWith('/corvane/')) {
          delete headersWithoutCaching['cache-control'];
          headersWithoutCaching['last-modified'] = LONG_AGO;
        }
        browserResponse.writeHead(platformResponse.statusCode!, headersWithoutCaching);
        platformResponse.pipe(browserResponse);
      },
    );
    platformRequest.on('error', () => browserResponse.destroy());
    browserRequest.pipe(platformRequest);
  });
  await new Promise<void>((ready) => server.listen(0, 'localhost', ready));
  const end = () => {
    server.close();
    server.closeAllConnections();
  };
  return { address: `http://localhost:${(server.address() as AddressInfo).port}/`, end };
}

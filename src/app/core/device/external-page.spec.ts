import { useConfig } from '../config/testing';
import { safeExternalUrl } from './external-page';

it.each([
  ['https://bank.example/3ds?id=1', 'https://pendo.example', true],
  ['/pages/bank', 'https://pendo.example', true],
  ['http://bank.example', 'https://pendo.example', false],
  ['http://localhost:4200/pages/bank', 'http://localhost:4200', true],
  ['javascript:alert(1)', 'http://localhost:4200', false],
  [' java\tscript:alert(1)', 'https://pendo.example', false],
  ['data:text/html,x', 'https://pendo.example', false],
  ['https://', 'https://pendo.example', false],
])('opens %s from %s: %s', (url, own, opens) => {
  useConfig({ CV_WEB_HOST: own });
  expect(safeExternalUrl(url)).toBe(opens ? url : 'about:blank');
});

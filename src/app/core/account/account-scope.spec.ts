import { defer, of, skip, Subject } from 'rxjs';

import { Account, AccountScope } from './account-scope';

const JANA = { userId: 7, token: 'a' };
const WORK = { userId: 8, token: 'b' };

describe('AccountScope', () => {
  it('drops an answer for another account or for nobody, and keeps it across a renewed session', () => {
    const scope = new AccountScope();
    const answer$ = new Subject<string>();
    const seen: string[] = [];

    scope.switchTo(JANA);
    answer$.pipe(scope.own()).subscribe((answer) => seen.push(answer));
    scope.switchTo(null);
    answer$.next('signed out');
    scope.switchTo({ ...JANA, token: 'renewed' });
    answer$.next('for Jana');
    scope.switchTo(WORK);
    answer$.next('late');

    expect(seen).toEqual(['for Jana']);
  });

  it('gives an answer asked for after the end of his session to its customer, and to nobody else', () => {
    const scope = new AccountScope();
    const seen: string[] = [];
    for (const next of [JANA, WORK]) {
      const answer$ = new Subject<string>();
      scope.switchTo(JANA);
      scope.switchTo(null);
      answer$.pipe(scope.own()).subscribe((answer) => seen.push(answer));
      scope.switchTo(next);
      answer$.next(`for ${next.userId}`);
    }
    expect(seen).toEqual(['for 7']);
  });

  it('knows whether it is still the same customer', () => {
    const scope = new AccountScope();
    const heard: string[] = [];
    scope.switchTo(JANA);
    scope.gone$.subscribe(() => heard.push('gone'));
    scope.other$.subscribe(() => heard.push(`for ${scope.userId()}`));
    const after = (...steps: (() => void)[]) => {
      heard.length = 0;
      steps.forEach((step) => step());
      return heard.join();
    };
    const end = () => scope.switchTo(null);
    const leave = () => scope.leave();
    const signIn = (account: Account) => () => scope.switchTo(account);
    expect(after(end, signIn({ ...JANA, token: 'renewed' }))).toBe('');
    expect(after(signIn(WORK))).toBe('gone,for 8');
    expect(after(end, leave, signIn(JANA))).toBe('gone,for 7'); // signed out of one of two
    expect(after(end, leave)).toBe('gone');
    expect(after(signIn(JANA))).toBe('');
  });

  it('asks for nobody before the device has told who is signed in', () => {
    const scope = new AccountScope();
    const seen: string[] = [];
    scope.expect();
    defer(() => of(`for ${scope.userId()}`))
      .pipe(scope.own())
      .subscribe((answer) => seen.push(answer));
    expect(seen).toEqual([]);
    scope.switchTo(JANA);
    expect(seen).toEqual(['for 7']);
  });

  it('empties every cache before anybody hears of the change', () => {
    const scope = new AccountScope();
    scope.switchTo(JANA);
    const found: unknown[] = [];
    scope.userId$.pipe(skip(1)).subscribe(() => found.push(cache.value()));
    const cache = scope.cache<string>();
    cache.set("Jana's profile");

    scope.switchTo(WORK);

    expect(found).toEqual([null]);
  });

  it('lets a cache that is refilled as soon as it is emptied keep the answer for the new account', () => {
    const scope = new AccountScope();
    const answer$ = new Subject<string>();
    scope.switchTo(JANA);
    const cache = scope.cache<string>();
    cache.value$.subscribe((value) => {
      if (value === null) answer$.pipe(scope.own()).subscribe((a) => cache.set(a));
    });

    scope.switchTo(WORK);
    answer$.next('for work');

    expect(cache.value()).toBe('for work');
  });
});

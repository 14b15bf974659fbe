import { DIALOG_DATA, DialogRef } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AuthService } from '../../backend/session/auth.service';
import { Sessions } from '../../backend/session/sessions';
import { JANA, useBackend } from '../../backend/testing';
import { AccountScope } from '../../core/account/account-scope';
import { LocalStorageService } from '../../core/storage/local-storage.service';
import { LoginDialogComponent } from './login-dialog';

describe('LoginDialogComponent', () => {
  it.each([
    ['the phone recognises the face', false],
    ['the platform responds', true],
  ])('signs nobody in if it is closed before %s', (_, isSent) => {
    const { backend } = useBackend(
      { provide: DIALOG_DATA, useValue: {} },
      { provide: DialogRef, useValue: {} },
    );
    const face = new Subject<string>();
    vi.spyOn(TestBed.inject(AuthService), 'getPasswordFromStorage$').mockReturnValue(face);
    const dialog = TestBed.createComponent(LoginDialogComponent);
    const form = dialog.nativeElement as HTMLElement;
    const username = form.querySelector<HTMLInputElement>('[type=email]')!;
    username.value = JANA.username;
    username.dispatchEvent(new Event('input'));
    form.querySelector<HTMLInputElement>('[type=password]')!.click();

    if (isSent) face.next('gemerkt');
    const requests = backend.match({ method: 'POST' });
    dialog.destroy();
    if (!isSent) face.next('gemerkt');
    expect(requests.map(({ cancelled }) => cancelled)).toEqual(isSent ? [true] : []);
    backend.verify();
  });

  it.each([
    ['a customer whose session expires during a rental', true, 'Du hast noch ein gemietetes'],
    ['a visitor long after such a customer', false, 'Für diese Aktion'],
  ])('tells %s why to sign in', (_, hasSession, reason) => {
    useBackend({ provide: DIALOG_DATA, useValue: {} }, { provide: DialogRef, useValue: {} });
    const storage = TestBed.inject(LocalStorageService);
    storage.setItem('CV_TRACES_OF', String(JANA.userId));
    storage.setItem(`RUNNING_RENTAL_OF/${JANA.userId}`, 'true');
    if (hasSession) {
      TestBed.inject(Sessions).update(JANA);
      TestBed.inject(AccountScope).suspend();
    }
    const dialog = TestBed.createComponent(LoginDialogComponent);
    dialog.detectChanges();
    expect((dialog.nativeElement as HTMLElement).textContent).toContain(reason);
  });
});

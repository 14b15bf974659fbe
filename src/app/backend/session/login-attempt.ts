import { computed, inject, Injectable, signal } from '@angular/core';
import { catchError, defer, EMPTY, finalize, Observable, switchMap, tap, throwError } from 'rxjs';

import { AppConfig } from '../../core/config/app-config';
import { FailureAlert } from '../../core/errors/failure-alert';
import { isMailAddress } from '../../core/formats/mail-address';
import { TextPipe } from '../../core/text/text.pipe';
import { AppSession, CustomerType } from './app-session';
import { AuthService } from './auth.service';
import { loginMessage, LoginMessage, WRONG_DATA } from './login-messages';

/**
 * Somebody signing in with user name and password, on the login screen or in the dialog: what has
 * been typed so far, and one try at a time. Provided by the component that has the form.
 */
@Injectable()
export class LoginAttempt {
  private readonly auth = inject(AuthService);
  private readonly failure = inject(FailureAlert);
  private readonly text = inject(TextPipe);

  readonly username = signal('');
  readonly password = signal('');
  inDialog = false;
  /** The type of the account that is added to another one. */
  customerType: CustomerType | null = null;

  private readonly running = signal(false);
  /** The device asks for a face or a finger. */
  private unlocking = false;
  readonly processing = this.running.asReadonly();
  readonly canLogin = computed(
    () => !this.running() && isMailAddress(this.username().trim()) && !!this.password(),
  );

  /**
   * Whether the form can be sent. Looks into its fields: not every password manager says that it
   * has filled them.
   */
  takeFrom(form: HTMLFormElement): boolean {
    const fields = new FormData(form);
    this.username.set(fields.get('username') as string);
    this.password.set(fields.get('password') as string);
    return this.canLogin();
  }

  /** A failure has been told to the person before the caller hears of it. */
  login(): Observable<AppSession> {
    const [username, password] = [this.username(), this.password()];
    return this.try().pipe(
      tap(() =>
        this.auth.savePasswordInStorage$(username, password).subscribe({ error: () => undefined }),
      ),
    );
  }

  /** Signs in with the password that the device keeps for this name, if it does. */
  loginFromKeychain(): Observable<AppSession> {
    const username = this.username();
    if (!username || this.running() || this.unlocking) return EMPTY;
    this.unlocking = true;
    return this.auth.getPasswordFromStorage$(username).pipe(
      finalize(() => (this.unlocking = false)),
      switchMap((password) => {
        // The person may have typed on, or sent the form, while the device asked for the finger.
        if (this.running() || this.username() !== username) return EMPTY;
        this.password.set(password);
        return this.try().pipe(
          catchError((error: unknown) => {
            if (loginMessage(error, this.customerType) === WRONG_DATA)
              this.forgetPassword(username);
            return throwError(() => error);
          }),
        );
      }),
    );
  }

  private try(): Observable<AppSession> {
    return defer(() => {
      if (this.running()) return EMPTY;
      this.running.set(true);
      const login = {
        username: this.username(),
        password: this.password(),
        tenant: AppConfig.TENANT_NAME,
        ...(this.customerType && { customerType: this.customerType }),
      };
      return this.auth.loginWithLoginData$(login).pipe(
        tap({ error: (error: unknown) => this.tell(error) }),
        finalize(() => this.running.set(false)),
      );
    });
  }

  private tell(error: unknown): void {
    const { title, text, wrongName, mayBeRight } = loginMessage(error, this.customerType);
    this.failure.tell(error, this.inWords(title), this.inWords(text));
    if (!mayBeRight) this.password.set('');
    if (wrongName) this.username.set('');
  }

  private inWords(words: LoginMessage['text']): string {
    if (!words) return '';
    const { german, key, dialogKey = key } = words;
    return this.text.transform(this.inDialog ? dialogKey : key, german);
  }

  private forgetPassword(username: string): void {
    this.auth.removePasswordFromStorage$(username).subscribe({ error: () => undefined });
  }
}

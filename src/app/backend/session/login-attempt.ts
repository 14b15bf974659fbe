import { inject, Injectable, signal } from '@angular/core';
import { Observable, Subscription } from 'rxjs';

import { AppConfig } from '../../core/config/app-config';
import { AlertDialogData, Dialogs } from '../../core/dialog/dialogs';
import { backendErrorBody } from '../../core/errors/backend-error-body';
import { ErrorMessageService } from '../../core/errors/error-message.service';
import { isNoAnswer } from '../../core/http/no-answer';
import { LoggerService } from '../../core/log/logger.service';
import { TextPipe } from '../../core/text/text.pipe';
import { AppSession, CustomerType } from './app-session';
import { AuthService } from './auth.service';

/**
 * One person signing in with user name and password, on the login screen or in the dialog. One try
 * at a time; a failure says why. Provided by the component that has the form.
 */
@Injectable()
export class LoginAttempt {
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorMessageService);
  private readonly logger = inject(LoggerService);
  private readonly text = inject(TextPipe);

  private readonly running = signal(false);
  readonly processing = this.running.asReadonly();

  /** `customerType` restricts the login to an account of that type. Emits after a success only. */
  login(username: string, password: string, customerType: CustomerType | null = null) {
    return this.try(username, password, customerType, false);
  }

  /** Signs in with the password that the device keeps for this name, if it does. */
  loginFromKeychain(username: string, customerType: CustomerType | null = null) {
    return new Observable<AppSession>((subscriber) => {
      if (!username || this.running()) return;
      const all = new Subscription();
      all.add(
        this.auth.getPasswordFromStorage$(username).subscribe({
          next: (password) => {
            // The person may have typed and sent the form while the device asked for the finger.
            if (this.running()) return;
            all.add(this.try(username, password, customerType, true).subscribe(subscriber));
          },
          error: () => undefined, // nothing kept, or refused: the password is typed
        }),
      );
      return all;
    });
  }

  private try(
    username: string,
    password: string,
    customerType: CustomerType | null,
    fromKeychain: boolean,
  ): Observable<AppSession> {
    return new Observable((subscriber) => {
      if (this.running()) return;
      this.running.set(true);
      const data = { username, password, tenant: AppConfig.TENANT_NAME, customerType };
      const request = this.auth.loginWithLoginData$(data).subscribe({
        next: (session) => {
          this.running.set(false);
          if (!fromKeychain) {
            this.auth.savePasswordInStorage$(username, password).subscribe({ error: ignore });
          }
          subscriber.next(session);
          subscriber.complete();
        },
        error: (error: unknown) => {
          this.running.set(false);
          this.logger.reportToBackend(error, 'LoginAttempt.login');
          const reason = this.reasonFor(error, customerType);
          if (fromKeychain && reason.wrongData) {
            this.auth.removePasswordFromStorage$(username).subscribe({ error: ignore });
          }
          this.dialogs.openAlertDialog({ data: this.errors.getErrorMessage(error, reason.alert) });
          subscriber.complete();
        },
      });
      return () => {
        request.unsubscribe();
        this.running.set(false);
      };
    });
  }

  private reasonFor(
    error: unknown,
    customerType: CustomerType | null,
  ): { alert: AlertDialogData; wrongData?: boolean } {
    const say = (titleKey: string, title: string, textKey: string, text: string) => ({
      type: 'error' as const,
      title: this.text.transform(titleKey, title),
      text: textKey && this.text.transform(textKey, text),
    });
    if (isNoAnswer(error) || ((error as { status?: number }).status ?? 0) >= 500) {
      return {
        alert: say(
          'LOGIN_NO_ANSWER_ERROR_HEADER',
          'Anmeldung gerade nicht möglich',
          'LOGIN_NO_ANSWER_ERROR_MESSAGE',
          'Die Plattform antwortet nicht. Prüfe Deine Internetverbindung und probiere es erneut.',
        ),
      };
    }
    switch (backendErrorBody(error).errorMessageKey) {
      case 'USER_LOGIN_RATE_EXCEEDED':
        return {
          alert: say(
            'LOGIN_TOO_MANY_FAILED_TRIES_ERROR_HEADER',
            'Zu viele fehlgeschlagene Login-Versuche',
            '',
            '',
          ),
        };
      case 'USER_NOT_ACTIVE':
        return {
          alert: say(
            'LOGIN_USER_NOT_ACTIVE_ERROR_HEADER',
            'Account gesperrt',
            'LOGIN_USER_NOT_ACTIVE_ERROR_MESSAGE',
            'Ihr Account wurde vorübergehend gesperrt. Bitte wenden Sie sich an unsere Service Hotline.',
          ),
        };
      case 'USER_DOES_NOT_HAVE_REQUIRED_CUSTOMER_TYPE':
        return {
          alert:
            customerType === 'BUSINESS'
              ? say(
                  'USER_DOES_NOT_HAVE_REQUIRED_CUSTOMER_TYPE_BUSINESS',
                  'Das Konto ist kein Dienstkonto',
                  'USER_DOES_NOT_HAVE_REQUIRED_CUSTOMER_TYPE_BUSINESS_MESSAGE',
                  'Zu einem Privatkonto kannst Du nur ein Dienstkonto hinzufügen.',
                )
              : say(
                  'USER_DOES_NOT_HAVE_REQUIRED_CUSTOMER_TYPE_PRIVATE',
                  'Das Konto ist kein Privatkonto',
                  'USER_DOES_NOT_HAVE_REQUIRED_CUSTOMER_TYPE_PRIVATE_MESSAGE',
                  'Zu einem Dienstkonto kannst Du nur ein Privatkonto hinzufügen.',
                ),
        };
      default:
        return {
          wrongData: true,
          alert: say(
            'LOGIN_LOGIN_DATA_INCORRECT_ERROR_HEADER',
            'Logindaten fehlerhaft',
            'LOGIN_LOGIN_DATA_INCORRECT_ERROR_MESSAGE',
            'Deine Logindaten sind fehlerhaft. Probiere es erneut!',
          ),
        };
    }
  }
}

const ignore = () => undefined;

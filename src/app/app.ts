import { afterNextRender, Component, inject, Injector } from '@angular/core';
import { filter, merge, take } from 'rxjs';

import { MaintenanceService } from './backend/http/maintenance.service';
import { AuthService } from './backend/session/auth.service';
import { shell } from './core/device/shell';
import { TextService } from './core/text/text.service';
import { DialogService } from './dialogs/dialog.service';
import { MainNavComponent } from './frame/main-nav';

/** Lives as long as the app and answers to what concerns all of it. */
@Component({
  selector: 'app-root',
  imports: [MainNavComponent],
  template: '<app-main-nav />',
})
export class AppComponent {
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(DialogService);
  private readonly texts = inject(TextService);
  private readonly injector = inject(Injector);

  constructor() {
    this.askForConsents();
    this.revalidateStoredSession();
    this.tellMaintenance();
    if (CORDOVA) this.answerBackButton();
    afterNextRender(() => {
      // Drawn, not only put together
      requestAnimationFrame(() => setTimeout(() => performance.mark('pendo:first-picture')));
      if (CORDOVA) setTimeout(() => shell().splashScreen.hide(), 500);
      else if (PRODUCTION) this.watchForUpdates();
    });
  }

  private watchForUpdates(): void {
    import('./core/start/update.service').then(
      ({ UpdateService }) => this.injector.get(UpdateService).watch(),
      () => undefined, // no network: the next start looks
    );
  }

  /** Terms and newsletter, whenever the platform says that they are still open. */
  private askForConsents(): void {
    merge(this.auth.getRevalidateEmitter$(), this.auth.getLoginEmitter$())
      .pipe(
        filter((session) => session !== null),
        filter(({ termsAccepted, newsletter }) => !termsAccepted || (newsletter ?? null) === null),
      )
      .subscribe((session) => {
        import('./login/state/consents.service').then(
          ({ ConsentsService }) => this.injector.get(ConsentsService).ask(session),
          () => undefined, // no network: the next start asks
        );
      });
  }

  private revalidateStoredSession(): void {
    this.auth.validateOidcRedirectionUrl(location);
    this.auth
      .isAuthenticated$()
      .pipe(take(1))
      .subscribe(() => this.auth.revalidate());
  }

  /** At most once a run, however often the platform says that it is away. */
  private tellMaintenance(): void {
    const notices = inject(MaintenanceService)
      .getBackendOfflineFlagFileFound()
      .subscribe(({ comment: text }) => {
        const title = this.texts.getText('APP_NOT_AVAILABLE', 'Corvane ist nicht verfügbar');
        // Beside the alert of whatever has just failed
        const dialog = this.dialogs.openAlertDialog({ direct: true, data: { title, text } });
        dialog?.afterOpened().subscribe(() => notices.unsubscribe());
      });
  }

  /** The phone's own button closes what lies on top, else it goes one step back. */
  private answerBackButton(): void {
    document.addEventListener('backbutton', (event) => {
      event.preventDefault();
      if (!this.dialogs.closeByBackButton()) history.back();
    });
  }
}

import { afterNextRender, Component, inject, injectAsync } from '@angular/core';
import { take } from 'rxjs';

import { CorvaneHttpInterceptor } from './backend/http/corvane-http.interceptor';
import { AuthService } from './backend/session/auth.service';
import { Dialogs } from './core/dialog/dialogs';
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
  private readonly dialogs = inject(Dialogs);
  private readonly texts = inject(TextService);
  private readonly updates = injectAsync(() =>
    import('./core/start/update.service').then((m) => m.UpdateService),
  );

  constructor() {
    this.revalidateStoredSession();
    this.tellMaintenance();
    if (CORDOVA) this.answerBackButton(inject(DialogService));
    afterNextRender(() => {
      performance.mark('pendo:first-picture');
      if (CORDOVA) setTimeout(() => shell().splashScreen.hide(), 500);
      else if (PRODUCTION) void this.updates().then((updates) => updates.watch());
    });
  }

  private revalidateStoredSession(): void {
    this.auth
      .isAuthenticated$()
      .pipe(take(1))
      .subscribe(() => this.auth.revalidate());
  }

  /** At most once a run, however often the platform says that it is away. */
  private tellMaintenance(): void {
    inject(CorvaneHttpInterceptor)
      .getBackendOfflineFlagFileFound()
      .pipe(take(1))
      .subscribe(({ comment }) => {
        const title = this.texts.getText('APP_NOT_AVAILABLE', 'Corvane ist nicht verfügbar');
        this.dialogs.openAlertDialog({ data: { title, text: comment, textIsHTML: false } });
      });
  }

  /** The phone's own button closes what lies on top, else it goes one step back. */
  private answerBackButton(dialogs: DialogService): void {
    document.addEventListener('backbutton', (event) => {
      event.preventDefault();
      if (!dialogs.closeByBackButton()) history.back();
    });
  }
}

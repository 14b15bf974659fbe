import type { Journey } from '../../backend/journeys/journey';
import type { DialogService } from '../../dialogs/dialog.service';

export function openJourneyMessages(dialogs: DialogService, journey: Journey): void {
  dialogs.open('journey-messages', { data: { journey }, disableClose: false }, () =>
    import('./journey-messages').then((m) => m.JourneyMessagesComponent),
  );
}

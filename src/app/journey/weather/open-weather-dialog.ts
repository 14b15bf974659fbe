import type { WeatherInfo } from '../../backend/journeys/weather-info';
import { DialogConfig, DialogReference } from '../../core/dialog/dialogs';
import { DialogService } from '../../dialogs/dialog.service';

export interface JourneyWeatherDialogData {
  readonly startWeather?: WeatherInfo | null;
  readonly endWeather?: WeatherInfo | null;
}

export function openJourneyWeatherDialog(
  dialogs: DialogService,
  config: DialogConfig<JourneyWeatherDialogData>,
): DialogReference<void> | null {
  return dialogs.open('journey-weather-dialog', { disableClose: false, ...config }, () =>
    import('./weather-dialog').then((m) => m.JourneyWeatherDialogComponent),
  );
}

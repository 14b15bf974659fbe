import { inject } from '@angular/core';
import { filter, merge, Observable, skip } from 'rxjs';

import { ConnectionService } from '../device/connection.service';
import { Clock } from './clock';

/** Emits when the app returns from standby or the network is back, because displayed data may be stale. */
export const resumedOrOnline$ = (): Observable<unknown> =>
  merge(
    inject(Clock).visible$,
    inject(ConnectionService).isConnected().pipe(skip(1), filter(Boolean)),
  );

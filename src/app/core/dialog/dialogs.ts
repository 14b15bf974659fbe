import { Observable } from 'rxjs';

/** An open dialog. It reports once that it has been shown and once that it has closed. */
export interface DialogReference<Result> {
  afterOpened(): Observable<void>;
  afterClosed(): Observable<Result | undefined>;
  close(result?: Result): void;
}

/** What the kit is told about a dialog, beside its data. */
export interface DialogConfig<Data> {
  readonly data?: Data;
  /** True unless said otherwise: only the dialog's own buttons close it. */
  readonly disableClose?: boolean;
  /** Gives way as soon as another dialog opens. */
  readonly closeByNextOpenDialog?: boolean;
}

/** The kind of an alert: a green check or a red cross. */
export const DialogType = { SUCCESS: 'success', ERROR: 'error' } as const;
export type DialogType = (typeof DialogType)[keyof typeof DialogType];

export interface AlertDialogData {
  readonly type?: DialogType;
  readonly title: string;
  readonly text?: string;
  readonly textIsHTML?: boolean;
  readonly url?: string;
  readonly urlTitle?: string;
  readonly okButtonText?: string;
}

export interface ConfirmDialogData {
  readonly title: string;
  readonly text: string;
  readonly textIsHTML?: boolean;
  readonly confirmText?: string;
  readonly abortText?: string;
}

export interface ConfirmOpenUrlDialogData extends ConfirmDialogData {
  /** Without one the dialog is a mere notice. */
  readonly url?: string;
  /** Phone build: "_system" for the phone's own browser (as usual) or "_blank" for the app's. */
  readonly cordovaTarget?: string;
}

export interface LoadingDialogData {
  readonly textKey?: string;
}

export interface LoginDialogData {
  /** A second account is added to the one that is signed in. */
  readonly isChangeAccount: boolean;
  readonly customerType: 'PRIVATE' | 'BUSINESS' | null;
}

/** True after a login, false or nothing when it was left. */
export type LoginDialogResult = boolean | { readonly info: 'FORGOT_PASSWORD' };

/**
 * The dialogs that services below the screens may ask for. Each open returns null while a dialog
 * of the same kind is still there. `DialogService` answers for it.
 */
export abstract class Dialogs {
  abstract openAlertDialog(
    config: DialogConfig<AlertDialogData>,
  ): DialogReference<'confirm'> | null;
  abstract openConfirmDialog(
    config: DialogConfig<ConfirmDialogData>,
  ): DialogReference<boolean> | null;
  abstract openConfirmUrlDialog(
    config: DialogConfig<ConfirmOpenUrlDialogData>,
  ): DialogReference<boolean> | null;
  abstract openLoginDialog(
    config: DialogConfig<LoginDialogData>,
  ): DialogReference<LoginDialogResult> | null;
  abstract closeLoadingDialog(): void;
}

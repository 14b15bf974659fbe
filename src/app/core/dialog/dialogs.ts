import { Observable } from 'rxjs';

/** An open dialog. It reports once that it has been shown and once that it has closed. */
export interface DialogReference<Result> {
  afterOpened(): Observable<void>;
  afterClosed(): Observable<Result | undefined>;
  close(result?: Result): void;
}

type Size = 'width' | 'height' | 'minWidth' | 'minHeight' | 'maxWidth' | 'maxHeight';

/** What happens to the other dialogs and the frame; also heeded when it stands in the data. */
interface DialogOptions {
  /** Gives way as soon as another dialog opens. */
  readonly closeByNextOpenDialog?: boolean;
  /** The tab bar, hidden by the screen, comes back when this was the last open dialog. */
  readonly showNavbarOnClose?: boolean;
}

/** What is said about a dialog beside its data. */
export interface DialogConfig<Data> extends DialogOptions, Readonly<Partial<Record<Size, string>>> {
  readonly data?: Data;
  /** True unless said otherwise: only the dialog's own buttons close it. */
  readonly disableClose?: boolean;
  /**
   * Comes on top of whatever is open, also of its own kind, so it is never refused. A tap
   * beside it closes it, unless said otherwise.
   */
  readonly direct?: boolean;
}

/** The kind of an alert: a green check or a red cross. */
export const DialogType = { SUCCESS: 'success', ERROR: 'error' } as const;
export type DialogType = (typeof DialogType)[keyof typeof DialogType];

export interface AlertDialogData extends DialogOptions {
  readonly type?: DialogType;
  readonly title?: string;
  /** The operator's texts may be HTML: data in them go through `escapeHtml`. */
  readonly text?: string;
  /** True unless said otherwise. */
  readonly textIsHTML?: boolean;
  readonly url?: string;
  readonly urlTitle?: string;
  readonly okButtonText?: string;
}

export interface ConfirmDialogData {
  readonly title?: string;
  readonly text?: string;
  readonly textIsHTML?: boolean;
  readonly confirmText?: string;
  readonly confirmButtonType?: 'primary' | 'ternary';
  /** Called as soon as it is confirmed. */
  readonly onConfirm?: () => void;
  readonly abortText?: string;
  /** True unless said otherwise. */
  readonly showAbortButton?: boolean | null;

  /** What the operator counts of the dialog, by entries of `MatomoEvents`. */
  readonly matomoEvents?: {
    readonly confirmed?: readonly (string | number)[];
    readonly aborted?: readonly (string | number)[];
  };

  /** Which of two accounts the dialog is about; null where there is nothing to say. */
  readonly accountInfo?: Observable<{
    readonly customerType: string;
    readonly username: string;
  } | null>;

  /** A consent that must be ticked first. */
  readonly showCheckBox?: boolean | null;
  readonly checkBoxTextBeforeLink?: string;
  readonly checkBoxLinkText?: string;
  readonly checkBoxLinkURL?: string;
  readonly checkBoxTextAfterLink?: string;
  readonly checkBoxTextIsHTML?: boolean;

  /** For a request to switch the device's location on: closes when that is done. */
  readonly closeWhenLocationSettingIsReactivated?: boolean;
}

export interface ConfirmOpenUrlDialogData {
  readonly title?: string;
  readonly text?: string;
  readonly textIsHTML?: boolean;
  /** With a text of its own the dialog can only be confirmed. */
  readonly confirmText?: string;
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
 * of the same kind is still there. `DialogService` implements them.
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
    config?: DialogConfig<LoginDialogData>,
  ): DialogReference<LoginDialogResult> | null;
  abstract isAnyOpen(): boolean;
  /** The page below or its customer goes: what is asked about them no longer makes sense. */
  abstract closeAll(): void;
}

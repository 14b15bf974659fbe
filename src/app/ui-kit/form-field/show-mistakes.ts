/**
 * For somebody who wants to go on too early: each field of a form says what is wrong with it, and
 * the first of them takes the focus.
 */
export function showMistakes(form: HTMLElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement>(
    'input, select, textarea',
  );
  const wrong = [...fields].filter((field) => !field.checkValidity());
  wrong.at(0)?.focus();
}

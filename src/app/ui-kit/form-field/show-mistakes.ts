/**
 * For somebody who wants to go on too early: each field of a form says what is wrong with it, and
 * the first of them takes the focus. A button in place of a field has `data-missing` while it has no
 * value, and hears of it like a native one.
 */
export function showMistakes(form: HTMLElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement>(
    'input, select, textarea, button[data-missing]',
  );
  const wrong = [...fields].filter((field) => {
    if (!('missing' in field.dataset)) return !field.checkValidity();
    return field.dispatchEvent(new Event('invalid'));
  });
  wrong.at(0)?.focus();
}

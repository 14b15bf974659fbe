/** For what comes from data and is put into the operator's HTML: there it stays text. What is missing leaves no word. */
export const escapeHtml = (text: string | number | null | undefined): string =>
  String(text ?? '').replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

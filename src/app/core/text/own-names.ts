/**
 * What the German defaults call the tenant's app and, within a sentence, the tenant. The same names in
 * an address, or on their own as a provider's, mean neither.
 */
const OWN_NAMES =
  /Pendo|(?<=[a-z],? )(?:Corvane|fenwo|zubra|dalvo)\b(?![\w-]*[@.]\w)|(?<=(?:^| )[a-zäöü]+,? )(Wendra|Kostel|DALVO)\b/g;
/** Corvane is the only one of these names that has an article. */
const ARTICLE = /den (?=Corvane)|m(?= Corvane)/;
/** Texts about the offers of partners, who keep their names. */
const OF_PARTNER = /BR(EN|IS)KO/;

/** A German default as this tenant's customers read it. */
export function withOwnNames(
  { APP_NAME, TENANT_NAME }: Readonly<Record<'APP_NAME' | 'TENANT_NAME', string>>,
  key: string,
  text: string | null,
): string | null {
  if (!text || OF_PARTNER.test(key)) return text;
  return text
    .replace(ARTICLE, '')
    .replace(OWN_NAMES, (_, company?: string) => (company ? TENANT_NAME : APP_NAME));
}

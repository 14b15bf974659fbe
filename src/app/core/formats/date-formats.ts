/** Patterns of the date library. */
export const DateFormat = {
  /** 14:07 */
  hourMinute24: 'HH:mm',
  /** Di. 05.03.24 */
  dateWithWeekdayShort: 'dd. DD.MM.YY',
  /** Di. 05.03.2024 14:07 */
  dateWithWeekdayAndTime: 'dd. DD.MM.YYYY HH:mm',
} as const;

/** The first three are for the framework's date pipe, the others for the date library. */
export const DateFormatPattern = {
  /** 05.03.2024 */
  ONLY_DATE_GERMAN_FORMAT_WITH_DOTS: 'dd.MM.yyyy',
  /** 2024-03-05 */
  ONLY_DATE_INTERNATIONAL_FORMAT_WITH_DASHES: 'yyyy-MM-dd',
  /** 05.03.2024, 14:07 */
  DATE_AND_TIME_GERMAN_FORMAT_WITH_COLONS: 'dd.MM.yyyy, HH:mm',

  /** 05.03.2024, 14:07 */
  DATE_AND_TIME_GERMAN_FORMAT_WITH_COLONS_FOR_MOMENT: 'DD.MM.YYYY, HH:mm',
  /** 2024-03-05T14:07:00, as the platform exchanges local times */
  ISO_DATE_TIME_FORMAT_FOR_MOMENT: 'YYYY-MM-DDTHH:mm:ss',
  /** Reads 05-03-2024 14:07, the form of area information's validity. */
  DATE_TIME_FORMAT_FOR_PARSING_MOMENT_INPUT: 'DD-MM-YYYY HH:mm',
  /** 5. März 2024, 14:07 */
  DATE_TIME_GERMAN_FORMAT_WITH_BLANK_SPACE: 'D. MMM YYYY, HH:mm',
} as const;

const STEMS =
  `Ahorn Akazien Amsel Anger Apfel Auen Bach Bäcker Bahnhof Baum Berg Birken Blumen Böttcher
  Brahms Brauer Brombeer Brücken Brunnen Buchen Burg Dahlien Damm Deich Distel Dom Dorf Drossel Eichen
  Eisvogel Elster Enzian Erlen Eschen Falken Färber Fasanen Feld Fichten Finken Fischer Flieder Forst
  Fuchs Garten Gerber Ginster Glas Gutenberg Habicht Hafen Hain Händel Hasel Heide Herder Hirten
  Hof Holunder Hopfen Igel Jäger Jasmin Kanal Kant Kapellen Kastanien Kepler Kiefern Kirch Kirsch Klee
  Kloster Köhler Korn Kräuter Kranich Kreuz Krokus Küfer Lärchen Lerchen Lessing Lilien Linden Lupinen
  Malven Markt Marien Maulbeer Mauer Meisen Mendelssohn Mohn Moor Mozart Mühlen Münz Narzissen Nelken
  Nessel Nuss Ost Pappel Pfarr Pfau Pfirsich Pflaumen Platanen Post Quell Raben Rathaus Reben
  Reiher Ried Ringel Robinien Rosen Rotbuchen Salz Sand Sattler Schäfer Schiller Schilf Schlehen Schloss
  Schmiede Schubert Schul Schumann Schuster Schwalben See Seiler Silber Sonnen Spatzen Specht Speicher
  Stein Stern Storchen Tal Tannen Tauben Teich Telemann Tischler Tor Töpfer Trauben Tulpen Turm Ufer Ulmen
  Veilchen Vogel Wacholder Wald Wagner Walnuss Wall Weber Weiden Weinberg Weiher Wiesen Wind Winzer
  Zeisig Ziegel Zimmer Zinnien Zwetschgen`.split(/\s+/);

const OLD_TOWN = ['gasse', 'straße', 'hof', 'winkel', 'gang'];
const TOWN = ['straße', 'weg', 'allee', 'platz', 'steig', 'grund', 'gasse', 'pfad', 'hof', 'rain'];

const FIRST_NAMES =
  `Agnes Albert Anna August Berta Bruno Clara Elisabeth Emil Emma Erich Ernst Frieda Gustav Hanna
  Heinrich Helene Hermann Ida Ilse Jakob Johanna Karl Käthe Lina Louise Ludwig Marie Martha Otto Paula
  Rosa Theodor Wilhelmine`.split(/\s+/);
const LAST_NAMES =
  `Adler Behrens Brand Dorn Ehlers Falk Geiger Hagen Harms Hoyer Jansen Kern Kolbe Lang Lenz Lohse Marx
  Merten Noack Ohm Pape Quandt Reimers Riemann Sander Seger Thiele Uhl Voss Wendt Zander`.split(
    /\s+/,
  );

/** Street names, each given out once: first the old ones, then those after people of the town. */
export function streetNames(next: () => number, oldTown = false): () => string {
  const endings = oldTown ? OLD_TOWN : TOWN;
  const old = endings.flatMap((ending, rank) =>
    STEMS.map((stem) => ({ name: stem + ending, order: rank + next() * 2.5 })),
  );
  const people = FIRST_NAMES.flatMap((first) =>
    LAST_NAMES.map((last) => ({
      name: `${first}-${last}-${next() < 0.6 ? 'Straße' : 'Weg'}`,
      order: 100 + next(),
    })),
  );
  const names = [...old, ...people].sort((a, b) => a.order - b.order);
  let given = 0;
  return () => names[given++ % names.length].name;
}

const PARKS = `Stadt Schloss Volks Bürger Linden Rosen Kastanien Birken Ahorn Eichen Buchen Erlen
  Wiesen Teich Quell Mühlen Kloster Kirsch Tulpen Hopfen Platanen Wall Weiden Flieder`.split(/\s+/);
const ALLOTMENTS = `Abendfrieden Sonnenschein Erlengrund Morgentau Waldfrieden Birkenhain Rosenhof
  Sommerfreude Apfelblüte Wiesengrund`.split(/\s+/);
const HOSPITALS = ['Klinikum Morlen', 'Marienhospital', 'Anna-Seger-Klinik'];
const COMPASS = ['Ost', 'Nord', 'West', 'Süd'];

export type Landmark = 'park' | 'school' | 'cemetery' | 'allotments' | 'hospital';
type Named = { readonly use: Landmark; readonly name: string };

/**
 * Names parks, schools and the like, each once. Where the town has enough of a kind there is a park
 * instead, the last ones without a name.
 */
export function landmarkNames(): (use: Landmark, at: readonly [number, number]) => Named {
  const left = {
    park: PARKS.map((stem) => `${stem}park`),
    allotments: ALLOTMENTS.map((name) => `Gartenverein ${name}`),
    hospital: [...HOSPITALS],
    cemetery: COMPASS.map((side) => `${side}friedhof`),
  };
  let people = 0;
  const person = () =>
    `${FIRST_NAMES[(people * 5) % FIRST_NAMES.length]}-${LAST_NAMES[people++ % LAST_NAMES.length]}`;
  return (use, [x, y]) => {
    if (use === 'school') return { use, name: `${person()}-Schule` };
    const side = COMPASS[(Math.round(Math.atan2(y, x) / (Math.PI / 2)) + 4) % 4];
    const index = left[use].findIndex((name) => use !== 'cemetery' || name.startsWith(side));
    if (index >= 0) return { use, name: left[use].splice(index, 1)[0] };
    return { use: 'park', name: left.park.shift() ?? '' };
  };
}

/** Where the nine roads out of town lead, counter-clockwise from the east. */
export const VILLAGES = [
  'Steinau',
  'Waldkirch',
  'Tannrode',
  'Birkenfelde',
  'Erlenbach',
  'Moorweiler',
  'Lindental',
  'Neuhof',
  'Kastanienberg',
];

/** Those on the railway, `x` metres east of the centre, on the road behind another village. */
export const RAIL_VILLAGES = [
  { name: 'Altenroda', x: -10_500, after: 'Erlenbach' },
  { name: 'Wesselfeld', x: 10_500, after: 'Steinau' },
];

/** "Steinauer Straße": the road is called after the village. */
export const roadTo = (village: string) =>
  `${village.endsWith('er') ? village : `${village.replace(/e$/, '')}er`} Straße`;

type Answers<Questions> = { [Name in keyof Questions]: Awaited<Questions[Name]> }

/** `Promise.all` for questions with names: many answers that differ only by their positions are soon mixed up. */
export async function allByName<Questions extends object>(questions: Questions) {
  const answers: unknown[] = await Promise.all(Object.values(questions))
  return Object.fromEntries(Object.keys(questions).map((name, at) => [name, answers[at]])) as Answers<Questions>
}

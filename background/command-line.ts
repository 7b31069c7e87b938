/** The app link among the arguments of a start; `skipped` arguments name the program itself. */
export const linkInArguments = (args: readonly string[], skipped: number): string | undefined =>
  args.slice(skipped).find((argument) => argument.startsWith('kivolive:'))

/** The app link in a command line that came as one text. */
export const linkInCommandLine = (commandLine: string): string | undefined =>
  /kivolive:[\w/?=&]+/.exec(commandLine)?.[0]

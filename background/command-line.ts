/** What stands after `--` is the text of an app link, whatever it looks like. */
function switchesOf(args: readonly string[]): readonly string[] {
  const end = args.indexOf('--')
  return end < 0 ? args : args.slice(0, end)
}

export const hasSwitch = (args: readonly string[], name: string): boolean =>
  switchesOf(args).includes(`--${name}`)

export const switchValue = (args: readonly string[], name: string): string | undefined =>
  switchesOf(args)
    .find((argument) => argument.startsWith(`--${name}=`))
    ?.slice(name.length + 3)

/** The app link among the arguments of a start; `skipped` arguments name the program itself. */
export const linkInArguments = (args: readonly string[], skipped: number): string | undefined =>
  args.slice(skipped).find((argument) => argument.startsWith('kivolive:'))

/** The arguments with which a running program starts anew: its window shows, and an old link stays closed. */
export const argumentsOfNextStart = (args: readonly string[], link?: string): string[] => [
  ...switchesOf(args).filter((argument) => !/^(?:--hidden$|--former=|kivolive:)/.test(argument)),
  ...(link ? ['--', link] : []),
]

/** The app link in a command line that came as one text. */
export const linkInCommandLine = (commandLine: string): string | undefined =>
  /kivolive:[\w/?=&]+/.exec(commandLine)?.[0]

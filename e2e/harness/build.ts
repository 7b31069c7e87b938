import { buildHost, buildUi } from '../../dev/run/build'

/** Before the journeys: the client as a user would get it. */
export default async function setup(): Promise<void> {
  await Promise.all([buildHost(), buildUi()])
}

/** Teams as they are built and stored. */
import { numberToChinese } from '../runtime/utils/values'
import type { Plan, PlanFields } from './api'

/** A reply has no more teams than this. */
export const MOST_TEAMS = 10
export const LONGEST_NOTE = 10_000

/** The three generals of a team, and where a plan keeps what belongs to each. */
export const PLACES = [
  { title: '主将', general: 'chiefGeneral', tactics: 'chiefTacticsList', warBooks: 'chiefWarBookList' },
  { title: '副将一', general: 'viceGeneral1', tactics: 'vice1TacticsList', warBooks: 'vice1WarBookList' },
  { title: '副将二', general: 'viceGeneral2', tactics: 'vice2TacticsList', warBooks: 'vice2WarBookList' },
] as const

const noTactics = () => [{ id: 0 }, { id: 0 }, { id: 0 }]
export const blankPlan = (): Plan => ({
  id: 0,
  chiefGeneral: {},
  viceGeneral1: {},
  viceGeneral2: {},
  chiefTacticsList: noTactics(),
  vice1TacticsList: noTactics(),
  vice2TacticsList: noTactics(),
  chiefWarBookList: [],
  vice1WarBookList: [],
  vice2WarBookList: [],
  content: '',
})

/** Plans of an earlier reply come in as copies; the service knows them only once they are saved. */
export const copyOf = (plan: Plan): Plan => ({ ...plan, id: -Math.abs(plan.id) })
export const isStored = ({ id }: Plan) => id > 0

export const teamName = (place: number) => `队伍${numberToChinese(place + 1)}`

/** The first general that a team lacks. */
export const missingIn = (plan: Plan) => PLACES.find(({ general }) => !plan[general]?.id)?.title

export const generalIds = (plans: Plan[]): number[] =>
  plans.flatMap((plan) => PLACES.flatMap(({ general }) => plan[general]?.id ?? []))

/** The tactics that were added to the generals' own: those of the vice generals, then the chief's. */
export const addedTacticIds = (plans: Plan[]): number[] =>
  plans.flatMap((plan) =>
    [...PLACES.slice(1), PLACES[0]].flatMap(({ tactics }) =>
      plan[tactics].slice(1).flatMap(({ id }) => id || []),
    ),
  )
export const tacticIds = (plan: Plan): number[] =>
  PLACES.flatMap(({ tactics }) => plan[tactics].flatMap(({ id }) => id || []))

const idsOf = (list: { id: number }[]) => list.map(({ id }) => id).join()

export const planFields = (plan: Plan): PlanFields => ({
  chiefGeneralId: plan.chiefGeneral.id,
  viceGeneral1Id: plan.viceGeneral1.id,
  viceGeneral2Id: plan.viceGeneral2.id,
  chiefTacticsIdArrayStr: idsOf(plan.chiefTacticsList),
  vice1TacticsIdArrayStr: idsOf(plan.vice1TacticsList),
  vice2TacticsIdArrayStr: idsOf(plan.vice2TacticsList),
  chiefWarBookIdArrayStr: idsOf(plan.chiefWarBookList),
  vice1WarBookIdArrayStr: idsOf(plan.vice1WarBookList),
  vice2WarBookIdArrayStr: idsOf(plan.vice2WarBookList),
  content: plan.content ?? '',
})

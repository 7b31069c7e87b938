import { blankPlan } from './plan'
import type { Plan } from './api'

let given: Plan | undefined

/** Hands a team that the service doesn't know yet to the view that changes it; without one that begins a new team. */
export const giveDraft = (plan?: Plan): void => void (given = plan)
export const takeDraft = (): Plan => ({ ...(given ?? blankPlan()) })

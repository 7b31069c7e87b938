import type { Id } from '@/core/types'

/** Where the form leaves its questions for the view that changes them. */
export const CUSTOM_INFO = 'activityCustomInfo'

declare module '../../runtime/bus' {
  interface PageEvents {
    /** What people are asked who enrol; both are JSON texts. */
    EVENT_BUS_ADD_ENROLL_INFO_CONFIG: [config: { registerInfoConfig: string; customInfoConfig: string }]
    /** The identity group that joiners get; empty for none. */
    ACTIVITY_ROLE_CHOSEN: [roleId: Id]
  }
}

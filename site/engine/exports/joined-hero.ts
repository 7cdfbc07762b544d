/** The hero in a joined game: items, NPCs, pets, quests, skills and actions. */

export interface JoinedHeroExports {
  // Items, NPCs, pets, quests

  /** Records; the caller clamps it; missing: the page decodes the item packets. See `REALM_ITEM_RECORD`. */
  q9_realm_client_items(ownerGuid: number, out: bigint, capacity: number): number;
  /** Records; present: the page decodes no item packet at all; missing: it does. See `REALM_ITEM_RECORD`. */
  q9_realm_client_ground_items(out: bigint, capacity: number): number;
  /** Amount of a gold pile; called once ground items exist. */
  q9_realm_client_item_gold(guid: number): number;
  /** 0: none. */
  q9_realm_client_item_title(guid: number, out: bigint, capacity: number): number;
  /** 0: none; missing: the page words the bitstream, which it lacks while ground items exist. */
  q9_realm_client_item_lines(guid: number, out: bigint, capacity: number): number;
  /** `BOX_STATE` bits; 0 or missing: the page's rule from the flags. */
  q9_realm_client_item_box_state(guid: number): number;
  /** 0 or missing: none. */
  q9_realm_client_item_inventory_file(guid: number): bigint;
  /** -1: none. */
  q9_realm_client_item_price(guid: number, vendorClass: number, kind: number): number;
  /** -1: none, "?" is shown. */
  q9_realm_client_stock_price(bitstream: bigint, length: number, vendorClass: number, kind: number): number;
  /** Negative or missing: none. */
  q9_realm_client_item_sell_value(guid: number, npcClass: number): number;
  /** Mode negative or missing: nothing to repair. */
  q9_realm_client_item_repair_field(guid: number, field: number): number;
  /** Non-zero: needs it; called once the export above exists. */
  q9_realm_client_item_needs_repair(guid: number): number;
  /** Guids; missing: no speech marks. See `NPC_ALERT_GUID`. */
  q9_realm_client_npc_alerts(out: bigint, capacity: number): number;
  /** Optional. */
  q9_realm_client_set_active_npc(has: number, guid: number): void;
  /** 0: none, "?" is shown. See `HIRE_STATS`. */
  q9_realm_client_hire_stats(nameId: number, seed: number, expansion: number, out: bigint): number;
  /** 0 or missing: no offer. See `MERC_RESURRECT_OFFER`. */
  q9_realm_client_merc_resurrect(out: bigint): number;
  /** Records, newest first; missing: none. See `REALM_PET_ENTRY`. */
  q9_realm_client_pets(out: bigint, capacity: number): number;
  /** -2147483648 or missing: never sent. */
  q9_realm_client_pet_stat(guid: number, stat: number): number;
  /** 260: written; other: no quest log. See `REALM_QUEST_STATE`. */
  q9_realm_client_quests(out: bigint, capacity: number, logOpen: number): number;
  /** See `QUEST_RECORD`. */
  q9_realm_client_set_quest_flags(words: bigint, length: number): number;

  // Skills and local actions

  /** 0 fails. See `JOINED_SELECTED_SKILLS`. */
  q9_realm_client_selected_skills(): bigint;
  /** Records; outside 0..128 fails; 0: the skill tree stays shut. See `Q9_SESSION_SKILL_CHOICE`. */
  q9_realm_client_skill_choices(guid: number, out: bigint, capacity: number): number;
  /** 1: started; 0: refused, nothing is sent; -1 or missing: the packet goes and the hero stands. */
  q9_realm_client_local_move(x: number, y: number, run: number): number;
  /** 1, 0 as above; -1 or missing: the page walks to the unit's point. */
  q9_realm_client_local_move_to_unit(type: number, guid: number, run: number): number;
  /** 1 in reach, 0 not; -1 or missing: within 5 (person), 4 (exit), 2 subtiles. */
  q9_realm_client_can_interact(type: number, guid: number): number;
  /** 1: the hero's action is over; missing: a waiting use is tried once in reach, without a second walk. */
  q9_realm_client_local_action_done(): number;
  /** Unit: 0 walk first, 1 now; ground (-1, 0): 2 walk there, 1 at the spot; -1 or missing: now. */
  q9_realm_client_skill_plan(hand: number, type: number, guid: number): number;
  /** 1: started; 0: refused, nothing is sent; -1 or missing: sent. */
  q9_realm_client_local_skill_at(hand: number, x: number, y: number): number;
  /** As `q9_realm_client_local_skill_at`. */
  q9_realm_client_local_skill_on_unit(hand: number, type: number, guid: number): number;
  /** Sound event; 0 or missing: none. */
  q9_realm_client_last_refusal_sound(): number;
  /** 1: walk started; 0: nothing started; -1: no such unit; missing: the page keeps the waiting use itself. */
  q9_realm_client_local_act_on_unit(kind: number, type: number, guid: number, run: number): number;
  /** 1, 0 as above; -1: no such unit; missing: corpses and players cannot be clicked. */
  q9_realm_client_local_click_player(guid: number, run: number): number;
  /** Optional. */
  q9_realm_client_local_fire(kind: number, type: number, guid: number): number;
  /** Sends queued, taken; missing: as for the click above. */
  q9_realm_client_local_sends(out: bigint): number;
  /** See `LOCAL_SEND`. */
  q9_realm_client_local_send_view(): bigint;
}
